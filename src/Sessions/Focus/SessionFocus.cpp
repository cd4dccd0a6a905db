/*
 * Brings a session's window to the front and words what came of it. focusOnScreen() hands T3
 * threads to their own focus; for others it finds out in the background where the session lives,
 * then turns to the terminals or to focusApplication(). Both of these ways end in outcome(), which
 * makes the result and its line from what is really in front, not from what was asked for.
 */
#include "Sessions/Focus/SessionFocus.h"

#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/ProcessFamily.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Focus/SessionPresence.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/Hosts/T3SessionFocus.h"
#include "Sessions/Launch/AgentLauncher.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Windows/Tiling/ManagedWindow.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using SessionVoiceControl::Focused;

namespace {

// Twenty checks with 15 ms between them wait about 300 ms at most.
constexpr int activationChecks = 20;
constexpr auto activationPause = 15ms;
constexpr int mostAncestors = 8;

struct Whereabouts
{
    bool isInTerminal = false;
    std::optional<DesktopWindow> window; ///< else that of the agent's application, or the terminal that it left open
};

/// The window of the application that runs the agent. An editor has one process for all its windows: the title decides.
std::optional<DesktopWindow> applicationWindow(const AgentSession &session, const Platform &platform)
{
    // Listed once and filtered anew for each process, from the agent up through its ancestors.
    const QList<DesktopWindow> all = platform.windows->all();
    for (const int pid : ProcessFamily::withAncestors(session.cliPidOrZero(), mostAncestors, *platform.processes)) {
        QList<DesktopWindow> owned = all;
        owned.removeIf([pid](const DesktopWindow &window) { return window.ownerPid != pid || window.layer != 0; });
        for (const DesktopWindow &window : std::as_const(owned)) {
            if (!session.cwd.isEmpty() && ProjectFolders::isNamedIn(window.title, Paths::lastComponent(session.cwd)))
                return window;
        }
        // The nearest process that owns a window ends the search. Its only window is taken even if
        // the title doesn't name the folder; of several, none is, rather than a wrong one.
        if (!owned.isEmpty())
            return owned.size() == 1 ? std::optional(owned.constFirst()) : std::nullopt;
    }
    return std::nullopt;
}

/// The terminal that a session has left open.
std::optional<DesktopWindow> titledTerminal(const AgentSession &session, const Platform &platform)
{
    // Scans each terminal by itself, so that a matching title also tells which window it belongs
    // to.
    for (const ManagedWindow &terminal : ManagedWindow::all(*platform.windows, *platform.processes)) {
        if (!SessionPresence::agentTitles(TerminalWindowLiveness::Scan::of({terminal}), session, platform.folders.home)
                 .isEmpty())
            return terminal.window;
    }
    return std::nullopt;
}

// A session without a process id counts as ended and can be found only by the title of a terminal.
// The window stays empty for one that still runs in a terminal, as the terminals find it
// themselves.
Whereabouts whereaboutsOf(const AgentSession &session)
{
    const Platform &platform = Platform::current();
    const Listening state = session.cliPid ? platform.terminals->listening({*session.cliPid}) : Listening::Ended;
    if (state == Listening::NoTerminal)
        return {.window = applicationWindow(session, platform)};
    if (state == Listening::Ended)
        return {.window = titledTerminal(session, platform)};
    return {.isInTerminal = true};
}

QCoro::Task<bool> activate(WindowId window)
{
    Platform &platform = Platform::current();
    platform.windows->activate(window);
    // Activation is a request that may take effect later, so the active window is polled. One that
    // is in front already returns without a pause.
    for (int check = 0; check < activationChecks; ++check) {
        if (platform.windows->active() == window)
            co_return true;
        co_await platform.clock->sleep(activationPause);
    }
    co_return false;
}

/// In a terminal, the session's tab may stand behind another: then `isItsTab` is false.
Focused outcome(const AgentSession &session, const TerminalFront &front, bool isItsTab)
{
    const bool isShown = front.window && front.isInFront && isItsTab;
    // On Wayland a terminal may be known by name though its window can't be reached. For tmux and
    // screen a missing window proves nothing, so they get the plainer line.
    const bool isHidden = qEnvironmentVariableIsSet("WAYLAND_DISPLAY") && !front.window && !front.host.isEmpty()
        && !Text::isAmong(front.host, {u"tmux", u"screen"}); // their window may be closed
    // The order matters: each line assumes that the cases above it don't hold. The Wayland case
    // also lacks a window and would be lost behind the one after it.
    const QString line = isShown ? u"The window of %1 in %2 is in front."_s
        : isHidden               ? u"The window of %1 in %2 can't be brought to the front, as it is a Wayland window."_s
        : !front.window          ? u"%1 in %2 has no window that can be brought to the front."_s
        : !front.isInFront       ? u"The window of %1 in %2 did not come to the front."_s
                                 : u"The window of %1 in %2 is in front, but may show another tab."_s;
    return {isShown,
            line.arg(session.sourceLabel(), SessionIslandPrefs::shared().displayTitle(session)),
            front.tabTitle,
            front.window,
            front.isUsersTabShown,
            front.isInFront};
}

QCoro::Task<Focused> focusApplication(AgentSession session, std::optional<DesktopWindow> window, Terminals::Reach reach)
{
    // With this reach, a window that isn't on the screen is left alone, and Cursor isn't asked to
    // open the folder either.
    if (reach == Terminals::Reach::Screen && !(window && window->isOnScreen))
        co_return outcome(session, {}, true);
    if (window) {
        const bool isInFront = co_await activate(window->id);
        // An application's window is not checked for tabs, so the session's tab counts as shown
        // once the window is in front.
        co_return outcome(session, {window->id, isInFront, false, window->title, window->ownerName}, true);
    }
    if (LiveAgentKinds::fromSource(session.source) == LiveAgentKind::Cursor && !session.cwd.isEmpty()) {
        KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForRequest);
        // Cursor raises the window of a folder that it has open.
        const MacActionResult opened = co_await MacAppLauncher::openCursorWorkspace(session.cwd);
        // Success rests on the launcher's word here, so no window id is returned. After a failure
        // the line below reports that nothing was brought to the front.
        if (opened.status == MacActionResult::Status::Ok)
            co_return Focused{true, opened.detail};
    }
    co_return outcome(session, {}, true);
}

} // namespace

// The session is taken by value because the coroutine suspends: a reference could dangle by the
// time it resumes.
QCoro::Task<Focused> SessionVoiceControl::focusOnScreen(AgentSession session, Terminals::Reach reach)
{
    if (T3CodeDiscovery::isThread(session)) {
        const T3SessionFocus::Outcome thread = co_await T3SessionFocus::focus(session, reach);
        co_return Focused{.isShown = thread.isSelected, .line = thread.line, .window = thread.window};
    }

    // Listing windows and processes may block, hence the background. The lambda holds its own copy
    // of the session.
    const Whereabouts place = co_await Background::ResultOf([session] { return whereaboutsOf(session); });
    if (!place.isInTerminal)
        co_return co_await focusApplication(session, place.window, reach);
    // The process id is known here: whereaboutsOf() reports a terminal only for a session that has
    // one.
    const TerminalFront front = co_await Platform::current().terminals->bringToFront({session.cliPidOrZero()}, reach);
    co_return outcome(session, front, front.isTabShown);
}
