#include "Notch/Window/CollapsedHoverTracker.h"

#include "App/Island/IslandState.h"
#include "Notch/Window/DropRailView.h"
#include "Notch/Window/PanelWindow.h"

CollapsedHoverTracker::CollapsedHoverTracker(PanelWindow &window, IslandState &island)
    : m_window(window), m_island(island)
{
    window.installEventFilter(this);
    connect(&island, &IslandState::surfaceChanged, this, [this] {
        // the files may be for the settings page that was open last
        if (m_island.isExpanded() && m_pointer && m_bringsFiles)
            m_island.returnToSettings();
    });
}

bool CollapsedHoverTracker::eventFilter(QObject *, QEvent *event)
{
    const auto overNotch = [this](QPointF place) {
        return m_window.collapsedHitRect().contains(place) ? std::optional(m_window.position() + place) : std::nullopt;
    };
    switch (event->type()) {
    case QEvent::DragEnter:
        m_pointer.reset();
        m_bringsFiles = !DropRailView::filePaths(*static_cast<QDropEvent *>(event)->mimeData()).isEmpty();
        [[fallthrough]];
    case QEvent::DragMove:
        publishCollapsedHover(m_bringsFiles ? overNotch(static_cast<QDropEvent *>(event)->position()) : std::nullopt);
        break;
    case QEvent::Enter:
    case QEvent::MouseMove:
        m_bringsFiles = false;
        publishCollapsedHover(overNotch(static_cast<QSinglePointEvent *>(event)->position()));
        break;
    case QEvent::Leave:
    case QEvent::DragLeave:
    case QEvent::Drop: publishCollapsedHover({}); break;
    default: break;
    }
    return false;
}

void CollapsedHoverTracker::publishCollapsedHover(std::optional<QPointF> pointer)
{
    const bool hasMoved = std::exchange(m_pointer, pointer) != pointer;
    if (hasMoved && !m_island.isExpanded())
        m_island.setHovering(pointer.has_value());
}
