/*
 * Judges whether a password is being typed in the front tab of a terminal window. `TerminalsOf`
 * first gathers the programs in front of their terminals. `prompt` picks those that hide typing,
 * and `tabsShowing` follows each outward, as through tmux or `sudo`, to the tabs of the window's
 * program. `frontTab` finds the tab in view, and only if it is among the asking ones is the answer
 * `Sure`.
 */
#include "Platform/Linux/Terminals/HiddenPrompt.h"

#include "Platform/Linux/Terminals/KonsoleTab.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Linux/Terminals/TmuxPane.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto titleTime = 300ms;
constexpr auto repeatTime = 30ms; // programs set titles too
constexpr int deepestNesting = 4;

namespace {

// Works on the programs found at its construction, so it is made anew for each question.
class TerminalsOf
{
public:
    TerminalsOf(const Platform &platform, const DesktopWindow &window);

    PasswordPrompt prompt() const;
    std::optional<int> frontTab() const;

private:
    // True if the window's program is among the hosts of this terminal, so that no further
    // terminal has to be followed.
    bool isInTab(const TerminalSeat &seat) const { return seat.hostFamily().contains(m_window.ownerPid); }
    QList<int> viewersOf(const TerminalSeat &seat) const;
    QList<int> tabsShowing(const TerminalSeat &seat, int depth = 0) const;
    std::optional<int> tabNamedInTitle(const QMap<int, TerminalSeat> &tabs) const;

    const Platform &m_platform;
    const DesktopWindow m_window;
    /// In front in their terminals. Each may have several, as `sudo dmesg | less`.
    QList<TerminalSeat> m_programs;
};

} // namespace

TerminalsOf::TerminalsOf(const Platform &platform, const DesktopWindow &window) : m_platform(platform), m_window(window)
{
    for (const int pid : platform.processes->all()) {
        // A suspended program gets no typing, so its terminal's state says nothing about a prompt.
        if (const auto seat = TerminalSeat::of({pid}); seat && seat->standing() != Listening::Suspended)
            m_programs << *seat;
    }
}

/// Connections don't tell: agents have some, too.
static bool showsOtherMachine(const TerminalSeat &seat)
{
    return Text::isAmong(seat.program(),
                         {u"ssh", u"dbclient", u"plink", u"mosh-client", u"telnet", u"inetutils-telnet", u"docker",
                          u"podman", u"kubectl", u"lxc", u"virsh", u"minicom", u"picocom"});
}

PasswordPrompt TerminalsOf::prompt() const
{
    using enum PasswordPrompt;
    QList<int> asking, elsewhere; // tabs
    for (const TerminalSeat &seat : m_programs) {
        // Comes first, so that `ssh` counts as asking while it hides typing itself. Otherwise it
        // may show a prompt of the other machine, which can't be told from here.
        if (TerminalDevice(seat).hidesTyping())
            asking << tabsShowing(seat);
        else if (showsOtherMachine(seat))
            elsewhere << tabsShowing(seat);
    }
    const PasswordPrompt otherwise = elsewhere.isEmpty() ? None : Untold;
    if (asking.isEmpty())
        return otherwise;
    const auto front = frontTab();
    // If tab 120 asks, the answer is `Sure` with 120 in front and `Perhaps` if the front tab is
    // unknown. With 95 in front it is `Untold` if some tab shows another machine, else `None`.
    return !front ? Perhaps : asking.contains(*front) ? Sure : otherwise;
}

/// The processes in whose terminals this one is seen.
QList<int> TerminalsOf::viewersOf(const TerminalSeat &seat) const
{
    // A pane that isn't active is seen by nobody, so the search ends there.
    if (const auto pane = TmuxPane::of(seat))
        return pane->isActive() ? pane->viewers() : QList<int>();
    // The host sits in a terminal itself, so whatever shows that one shows this one too.
    if (TerminalSeat::of({seat.hostPid})) // as `sudo` and `script`
        return {seat.hostPid};
    QList<int> viewers;
    for (const TerminalSeat &each : m_programs) {
        if (each.program() == seat.hostName) // `screen` doesn't tell which of its terminals it shows where
            viewers << each.process.pid;
    }
    return viewers;
}

/// Tabs of this window's program.
QList<int> TerminalsOf::tabsShowing(const TerminalSeat &seat, int depth) const
{
    if (isInTab(seat))
        return {seat.leader};
    // A terminal that belongs to another program's window is seen there, so it isn't followed into
    // this one.
    const bool isOfOtherWindow =
        std::ranges::any_of(m_platform.windows->all(), [family = seat.hostFamily()](const DesktopWindow &window) {
            return family.contains(window.ownerPid);
        });
    QList<int> tabs;
    // At most four steps outward are taken, which also ends a search that would go in circles.
    for (const int viewer : isOfOtherWindow || depth == deepestNesting ? QList<int>() : viewersOf(seat)) {
        if (const auto outer = TerminalSeat::of({viewer}))
            tabs << tabsShowing(*outer, depth + 1);
    }
    return tabs;
}

/// By its session's leader.
std::optional<int> TerminalsOf::frontTab() const
{
    QMap<int, TerminalSeat> tabs; // not by their devices, which containers count anew
    for (const TerminalSeat &seat : m_programs) {
        // Programs of one tab share its leader, so a pipeline counts as a single tab.
        if (isInTab(seat))
            tabs.insert(seat.leader, seat);
    }
    // The only tab must be the one in front, so no title has to be changed.
    if (tabs.size() == 1)
        return tabs.firstKey();
    if (tabs.isEmpty() || tabs.first().hostPid != m_window.ownerPid) // an editor shows no terminal's title
        return {};
    return tabs.first().host == TerminalSeat::Host::Konsole ? KonsoleTab::leaderIn(m_window) : tabNamedInTitle(tabs);
}

/// All are named, so that a slow program isn't taken for one that shows another tab.
std::optional<int> TerminalsOf::tabNamedInTitle(const QMap<int, TerminalSeat> &tabs) const
{
    std::map<int, DeviceTitleMark> marks;
    for (const TerminalSeat &tab : tabs)
        marks.try_emplace(tab.leader, tab);
    // The dots on both sides keep leader 12 from being found in the name of 123.
    const auto nameOf = [](int leader) { return u"·%1·"_s.arg(leader); };

    std::optional<int> front;
    // Expired from the start, so the first round shows the names at once.
    QDeadlineTimer repeat(0);
    holdsWithin(titleTime, [&] {
        if (repeat.hasExpired()) {
            for (auto &[leader, mark] : marks)
                mark.show(nameOf(leader));
            repeat.setRemainingTime(repeatTime);
        }
        // Listed anew in each round, as the title changes only after the terminal has taken up the
        // name.
        const QList<DesktopWindow> windows = m_platform.windows->all();
        const auto shown = std::ranges::find(windows, m_window.id, &DesktopWindow::id);
        for (const auto &[leader, mark] : marks) {
            if (shown != windows.end() && shown->title.contains(nameOf(leader)))
                front = leader;
        }
        return front.has_value();
    });
    // Empty if no name appeared in time, which `prompt` turns into `Perhaps` when some tab asks.
    return front;
}

PasswordPrompt HiddenPrompt::in(const Platform &platform, const DesktopWindow &window)
{
    return TerminalsOf(platform, window).prompt();
}

std::optional<int> HiddenPrompt::frontTab(const Platform &platform, const DesktopWindow &window)
{
    return TerminalsOf(platform, window).frontTab();
}
