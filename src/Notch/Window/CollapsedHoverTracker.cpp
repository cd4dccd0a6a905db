#include "Notch/Window/CollapsedHoverTracker.h"

#include "App/Island/IslandState.h"
#include "Notch/Window/DropRailView.h"
#include "Notch/Window/PanelShape.h"
#include "Notch/Window/PanelWindow.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;

constexpr auto timeBetweenLooks = 50ms;

CollapsedHoverTracker::CollapsedHoverTracker(PanelWindow &window, PanelShape &shape, IslandState &island)
    : m_window(window), m_shape(shape), m_island(island)
{
    window.installEventFilter(this);
    connect(&island, &IslandState::surfaceChanged, this, [this] {
        // the files may be for the settings page that was open last
        if (m_island.isExpanded() && m_pointer && m_bringsFiles)
            m_island.returnToSettings();
        const bool wasExpanded = std::exchange(m_wasExpanded, m_island.isExpanded());
        if (wasExpanded && !m_wasExpanded)
            noteUse(); // an island that closes beneath the pointer stays closed
        else if (!m_wasExpanded)
            m_pointer.reset(); // a closed one that was told to close has forgotten it, and a rest there begins anew
    });
    connect(Platform::current().keys.get(), &Keys::buttonChanged, this, &CollapsedHoverTracker::noteUse);
}

std::optional<QPointF> CollapsedHoverTracker::overNotch(QPointF place) const
{
    return m_window.collapsedHitRect().contains(place) ? std::optional(m_window.position() + place) : std::nullopt;
}

bool CollapsedHoverTracker::eventFilter(QObject *, QEvent *event)
{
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
        if (!lookAtStrip())
            publishCollapsedHover(overNotch(static_cast<QSinglePointEvent *>(event)->position()));
        break;
    case QEvent::Leave: // also comes when the strip begins to let clicks through
        if (m_nextLook.isWaiting())
            break;
        [[fallthrough]];
    case QEvent::DragLeave:
    case QEvent::Drop: publishCollapsedHover({}); break;
    default: break;
    }
    return false;
}

void CollapsedHoverTracker::noteUse()
{
    m_isUsed = true;
    lookAtStrip();
}

/// Looks again and again, as no events come from a strip that lets clicks through. False if the pointer is not on one,
/// or the desktop doesn't tell.
bool CollapsedHoverTracker::lookAtStrip()
{
    const Platform &platform = Platform::current();
    const bool isStrip = !m_island.isExpanded() && m_window.isStrip();
    const auto pointer = isStrip ? platform.screens->pointer() : std::nullopt;
    const auto place = pointer ? overNotch(m_window.fromDesktop(*pointer)) : std::nullopt;
    m_shape.letClicksThrough(place.has_value());
    m_isUsed = place && (m_isUsed || platform.keys->isButtonHeld());
    if (!place)
        return false;
    publishCollapsedHover(m_isUsed ? std::nullopt : place);
    m_nextLook.start(*platform.clock, timeBetweenLooks, [this] {
        if (!lookAtStrip())
            publishCollapsedHover({});
    });
    return true;
}

void CollapsedHoverTracker::publishCollapsedHover(std::optional<QPointF> pointer)
{
    const bool hasMoved = std::exchange(m_pointer, pointer) != pointer;
    if (hasMoved && !m_island.isExpanded())
        m_island.setHovering(pointer.has_value());
}
