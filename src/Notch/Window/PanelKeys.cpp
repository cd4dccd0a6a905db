#include "Notch/Window/PanelKeys.h"

#include "App/Island/IslandState.h"
#include "Platform/KeyFocus.h"

#include <QQuickWindow>

PanelKeys::PanelKeys(QQuickWindow &window, const IslandState &island) : m_window(window), m_island(island)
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
    if (event->type() == QEvent::MouseButtonPress && m_island.isExpanded())
        KeyFocus::shared().take(m_window);
    return false;
}
