/*
 * Traces a window to the opening that it came from. A mark is looked for on the window, on its
 * leader, in the environment of its program and at last in the process itself. Noting a shown
 * window stores when its mark first had one, and the later question whether we opened a window
 * measures from then. The question whether it is of others needs no stored times.
 */
#include "Platform/Linux/X11/WindowOrigin.h"

#include "Platform/Children/OpeningMark.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/X11/XProperty.h"

#include <QDateTime>

using namespace Qt::StringLiterals;

WindowOrigin::WindowOrigin(XConnection &x)
    : m_x(x),
      m_ownPart(x.isOpen() ? xcb_get_setup(x.xcb())->resource_id_mask : 0),
      m_startupId(x.isOpen() ? x.atom("_NET_STARTUP_ID") : XCB_NONE),
      m_leader(x.isOpen() ? x.atom("WM_CLIENT_LEADER") : XCB_NONE)
{
}

bool WindowOrigin::isOfSameProgram(xcb_window_t one, xcb_window_t other) const
{
    // With an own part of 0x1fffff, 0x3a00007 and 0x3a00012 both leave 0x3a00000 and so are of one
    // program. Id 0 is of none.
    return one && other && (one & ~m_ownPart) == (other & ~m_ownPart);
}

QString WindowOrigin::mark(xcb_window_t window) const
{
    XProperty startupId(m_x, window, m_startupId), leader(m_x, window, m_leader); // in one go: it is about to be seen
    const int program = m_x.connectedProcess(window);
    const LinuxProcesses processes;
    const auto started = processes.environment(program, {OpeningMark::startupId, OpeningMark::own});
    const QProcessEnvironment start = started.value_or(QProcessEnvironment());
    // That of the leader, which is never seen, is for all windows of its program that have none.
    QString found = startupId.text();
    if (found.isEmpty())
        found = XProperty(m_x, leader.numbers().value(0), m_startupId).text();
    // An id that only repeats the one the program was started with gives way to the program's own
    // mark, if it has one.
    if (found.isEmpty() || found == start.value(OpeningMark::startupId))
        found = start.value(OpeningMark::own);
    if (found.isEmpty())
        found = OpeningMark::madeFor(program);
    // The last resort is the parent process, one level up and no further.
    const auto status = found.isEmpty() ? processes.status(program) : std::nullopt;
    return status ? OpeningMark::madeFor(status->parent) : found;
}

void WindowOrigin::noteShown(xcb_window_t window, Time now)
{
    // Inserting again would replace the time, and each further window would prolong the settling
    // time.
    if (const QString opening = mark(window); !m_openings.contains(opening))
        m_openings.insert(opening, now);
}

bool WindowOrigin::isOpenedByUs(xcb_window_t window, xcb_window_t his, Time now) const
{
    const QString opening = mark(window);
    // An opening not yet noted counts as starting now, so it passes. One noted at 10000 ms passes
    // until 12999 ms.
    return OpeningMark::isRecent(opening) && opening != mark(his)
        && now < m_openings.value(opening, now) + settlingTime;
}

bool WindowOrigin::isOfOthers(xcb_window_t window) const
{
    const xcb_ewmh_connection_t &names = *m_x.ewmh();
    if (XProperty(m_x, window, names._NET_WM_WINDOW_TYPE).numbers().contains(names._NET_WM_WINDOW_TYPE_DIALOG))
        return true;
    const QList<quint32> shown = XProperty(m_x, m_x.root(), names._NET_CLIENT_LIST).numbers();
    // The window may itself be listed already, so it is left out of the comparison.
    if (std::ranges::any_of(shown, [&](auto each) { return each != window && isOfSameProgram(each, window); }))
        return false;
    const LinuxProcesses processes;
    const int program = m_x.connectedProcess(window);
    const auto status = processes.status(program);
    const auto signs = processes.environment(program, {OpeningMark::own, u"DBUS_STARTER_BUS_TYPE"_s});
    // Neither variable may be set. If the process or its environment can't be read, the answer is
    // no.
    return status && signs && signs->isEmpty()
        && status->startedAt.msecsTo(QDateTime::currentDateTimeUtc()) < OpeningMark::startingTime.count();
}
