#include "Notch/Window/PanelKeys.h"

#include "App/Island/IslandState.h"
#include "Notch/Window/PanelShape.h"
#include "Platform/KeyFocus.h"

#include <QMouseEvent>
#include <QQuickWindow>

PanelKeys::PanelKeys(QQuickWindow &window, const PanelShape &shape, IslandState &island)
    : m_window(window), m_shape(shape), m_island(island)
{
    window.installEventFilter(this);
    // Queued, so that the window has its place first, and an island that opens again at once keeps the focus.
    connect(
        &island, &IslandState::keysWanted, this,
        [this] {
            if (m_island.isExpanded())
                KeyFocus::shared().take(m_window);
        },
        Qt::QueuedConnection);
    connect(
        &island, &IslandState::surfaceChanged, this,
        [this] {
            if (!m_island.isExpanded())
                KeyFocus::shared().giveBack(m_window);
        },
        Qt::QueuedConnection);
}

PanelKeys::~PanelKeys()
{
    KeyFocus::shared().giveBack(m_window);
}

bool PanelKeys::eventFilter(QObject *, QEvent *event)
{
    const bool isPress = event->type() == QEvent::MouseButtonPress;
    // Wayland also sends presses beside the island, which are meant for the window that is seen there.
    if (isPress && m_island.isExpanded()
        && !m_shape.inputRegion().contains(static_cast<QMouseEvent *>(event)->position().toPoint())) {
        if (!m_island.talkKeepsIslandOpen())
            m_island.minimizeIsland();
        return true;
    }
    // If the resting pointer opens the island between press and release, no click follows, so the release counts.
    const bool endsOpening = event->type() == QEvent::MouseButtonRelease && m_isPressedClosed;
    if (isPress) {
        m_isPressedClosed = !m_island.isExpanded();
        m_island.notePress();
    }
    const bool isTap = event->type() == QEvent::TouchBegin; // a button takes the tap, so that no mouse press follows
    if ((isPress || isTap || endsOpening) && m_island.isExpanded())
        KeyFocus::shared().take(m_window);
    return false;
}
