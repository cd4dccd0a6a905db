#include "App/Companion/Hud/CompanionHudController.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "Platform/Platform.h"
#include "Settings/CompanionSettings.h"

#include <QLineF>

#include <algorithm>
#include <cmath>

using BrillhavenSettings::hudBubbleSize;
using BrillhavenSettings::hudHeadDiameter;
using BrillhavenSettings::hudHeadOrigin;

constexpr QSizeF compactBubble(300, 136);
constexpr QSizeF compactBubbleWithChip(300, 172);
constexpr double smallestDiameterChange = 0.4;

/// The screen nearest to the head, which may have been dragged beyond an edge.
Screen CompanionHudController::screenFor(const Frame &head)
{
    const QList<Screen> screens = Platform::current().screens->all();
    const auto distance = [&head](const Screen &screen) {
        const QPointF centre(head.midX(), head.midY());
        const Frame &frame = screen.frame;
        const QPointF nearest(std::clamp(centre.x(), frame.minX(), frame.maxX()),
                              std::clamp(centre.y(), frame.minY(), frame.maxY()));
        return QLineF(centre, nearest).length();
    };
    return screens.isEmpty() ? Screen() : *std::ranges::min_element(screens, {}, distance);
}

/// A place on a screen that is unplugged stays saved, so the head returns with the screen.
void CompanionHudController::restoreHeadOrigin()
{
    moveHead(HudChatPlacement::homeOrigin(hudHeadOrigin(), headSize(), Platform::current().screens->all()));
    recomputeLayouts();
}

void CompanionHudController::moveHead(QPointF origin)
{
    m_liveHeadOrigin = origin;
    Q_EMIT headFrameChanged();
}

void CompanionHudController::settleHead()
{
    hudHeadOrigin.set(m_liveHeadOrigin);
    recomputeLayouts();
    refreshUnderlayContext(Force::Yes);
    scheduleUnderlayResample();
}

void CompanionHudController::applyHeadDiameter(double diameter)
{
    const double size = std::clamp(diameter, hudHeadDiameter.least, hudHeadDiameter.most);
    if (std::isnan(size) || std::abs(size - headSize()) <= smallestDiameterChange)
        return;
    const double shift = (headSize() - size) / 2;
    writeHeadSize(size);
    if (!m_attachment)
        return;
    // The head grows around its centre, but stays within the screen.
    const QPointF centred = m_liveHeadOrigin + QPointF(shift, shift);
    const Frame visible = screenFor({centred.x(), centred.y(), size, size}).visibleFrame;
    moveHead(HudChatPlacement::clamp(centred, HudChatPlacement::originBounds({size, size}, visible)));
    hudHeadOrigin.set(m_liveHeadOrigin);
    recomputeLayouts();
}

void CompanionHudController::recomputeLayouts()
{
    if (m_chatMode == HudChatMode::Collapsed)
        return;
    const Frame visible = screenForHead().visibleFrame;
    // While the user drags the bubble's grip, a change of side would pull it from under the pointer.
    if (!m_resizeStart)
        m_chatSide = HudChatPlacement::chatSide(headFrame(), m_bubbleSize, visible);
    m_bubbleFrame = HudChatPlacement::bubbleFrame(headFrame(), m_bubbleSize, m_chatSide, visible);
    Q_EMIT bubbleFrameChanged();
}

void CompanionHudController::syncBubbleSizeForContent()
{
    if (m_chatMode == HudChatMode::Collapsed || m_resizeStart)
        return;
    const ChatState &chat = *m_app.chat();
    const bool isCompact = !m_userResizedThisOpen && chat.orchestratorChat().isEmpty() && !chat.isChatBusy();
    const QSizeF size = !isCompact ? hudBubbleSize() : underlayContext() ? compactBubbleWithChip : compactBubble;
    if (std::exchange(m_bubbleSize, size) != size)
        recomputeLayouts();
}

void CompanionHudController::resizeMoved(QPointF pointer)
{
    if (!m_resizeStart) {
        m_resizeStart = {m_bubbleSize, pointer};
        return;
    }
    const QPointF travel = pointer - m_resizeStart->pointer;
    const QSizeF wanted = m_resizeStart->size + QSizeF(travel.x(), travel.y());
    m_bubbleSize = wanted.expandedTo(hudBubbleSize.least).boundedTo(hudBubbleSize.most);
    recomputeLayouts();
}

void CompanionHudController::resizeEnded()
{
    // A mere click on the grip changes nothing: the compact bubble's size must not replace the one that the user has chosen.
    if (const auto start = std::exchange(m_resizeStart, {}); start && start->size != m_bubbleSize) {
        m_userResizedThisOpen = true;
        hudBubbleSize.set(m_bubbleSize);
    }
    syncBubbleSizeForContent();
    recomputeLayouts();
}
