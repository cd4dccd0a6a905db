#include "Notch/Window/CollapsedHoverTracker.h"

#include "App/Island/IslandState.h"
#include "Notch/Window/PanelWindow.h"

CollapsedHoverTracker::CollapsedHoverTracker(PanelWindow &window, IslandState &island)
    : m_window(window), m_island(island)
{
    window.installEventFilter(this);
    connect(&island, &IslandState::surfaceChanged, this, [this] {
        if (m_island.isExpanded())
            m_inside = false;
    });
}

bool CollapsedHoverTracker::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Enter || event->type() == QEvent::MouseMove)
        publishCollapsedHover(
            m_window.collapsedHitRect().contains(static_cast<QSinglePointEvent *>(event)->position()));
    else if (event->type() == QEvent::Leave)
        publishCollapsedHover(false);
    return false;
}

void CollapsedHoverTracker::publishCollapsedHover(bool inside)
{
    if (!m_island.isExpanded() && std::exchange(m_inside, inside) != inside)
        m_island.setHovering(inside);
}
