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
    // Queued: by then the window is where it belongs, and an island that opens again at once keeps the keys.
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
    // Wayland gives us those beside the island too, which are meant for what is seen there.
    if (isPress && m_island.isExpanded()
        && !m_shape.inputRegion().contains(static_cast<QMouseEvent *>(event)->position().toPoint())) {
        m_island.minimizeIsland();
        return true;
    }
    // The resting pointer may open the island before the button is up again, and then no click comes of it.
    const bool endsOpening = event->type() == QEvent::MouseButtonRelease && m_isPressedClosed;
    if (isPress) {
        m_isPressedClosed = !m_island.isExpanded();
        m_island.notePress();
    }
    const bool isTap = event->type() == QEvent::TouchBegin; // a button takes it, and then no press comes
    if ((isPress || isTap || endsOpening) && m_island.isExpanded())
        KeyFocus::shared().take(m_window);
    return false;
}
