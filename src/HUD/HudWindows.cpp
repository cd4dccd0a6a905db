/*
 * Creates the head and the bubble on demand and raises them as the controller's state changes.
 * After the launch delay it subscribes to the controller and calls both show methods once. Neither
 * method hides anything: they return early when there is nothing to show.
 */
#include "HUD/HudWindows.h"

#include "App/Companion/Hud/CompanionHudController.h"
#include "HUD/HudBubbleWindow.h"
#include "HUD/HudHeadWindow.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;

/// So that the island's first frame comes before the companion.
constexpr auto launchDelay = 100ms;

HudWindows::HudWindows(CompanionHudController &hud, QQmlEngine &engine) : m_hud(hud), m_engine(engine)
{
    m_firstShowing.start(*Platform::current().clock, launchDelay, [this] {
        connect(&m_hud, &CompanionHudController::isHeadVisibleChanged, this, &HudWindows::showHead);
        connect(&m_hud, &CompanionHudController::isExpandedChanged, this, &HudWindows::showBubble);
        // Signals sent during the delay reached nobody, so the present state is read once here.
        showHead();
        showBubble();
    });
}

HudWindows::~HudWindows() = default;

void HudWindows::showHead()
{
    if (!m_hud.isHeadVisible())
        return;
    if (!m_head) {
        m_head = std::make_unique<HudHeadWindow>(m_hud, m_engine);
        m_head->installEventFilter(this);
    }
    OverlayWindow::raise(*m_head);
    Q_EMIT headRaised();
}

/// Makes the bubble when the pointer comes to the head, so that it is ready for a click.
bool HudWindows::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Enter && !m_bubble)
        m_bubbleMaking.start(*Platform::current().clock, {}, [this] { makeBubble(); });
    // The filter only watches; false lets the window handle the event as usual.
    return false;
}

void HudWindows::makeBubble()
{
    // The bubble may have been made by showBubble since the pointer's arrival scheduled this, so
    // it is checked again.
    if (!m_bubble)
        m_bubble = std::make_unique<HudBubbleWindow>(m_hud, m_engine);
}

void HudWindows::showBubble()
{
    if (!m_hud.isExpanded())
        return;
    makeBubble();
    OverlayWindow::raise(*m_bubble);
    // Raising the bubble would leave it above the head, so the head goes up after it.
    if (m_head)
        OverlayWindow::raise(*m_head);
}

#include "moc_HudWindows.cpp"
