/*
 * Opens a session again that has no live process, or one that runs without a window. Threads and
 * Herdr panes are only focused; for other cards a plan is made, its folder is looked up in the
 * background, and the resulting route leads to Cursor, to the transcript or to a newly launched
 * agent. After a launch the code tells the new agent from older ones by process id and start time,
 * and it looks for the process before it reports how things went.
 */
#include "App/Sessions/SessionActivation.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Processes.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Focus/ReopenPlan.h"
#include "Sessions/Focus/SessionFocus.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/Launch/AgentLauncher.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/SessionResumePolicy.h"
#include "Sessions/Stores/SessionIslandStore.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Route = ReopenPlan::Route;

/// By then an agent that can't resume the session has ended.
constexpr auto firstSteps = 5s;

// The start time separates the agent just launched from others of its kind that were running
// already. A process that has ended since the listing has no status and does not count.
static bool isRunning(LiveAgentKind kind, const QDateTime &since)
{
    const Processes &processes = *Platform::current().processes;
    return std::ranges::any_of(SessionDiscovery::shared().runningNow(kind), [&](const AgentSession &card) {
        const auto status = processes.status(card.cliPidOrZero());
        return status && status->startedAt >= since && LiveAgentKinds::fromSource(card.source) == kind;
    });
}

static QString failureStatus(const ReopenPlan &plan)
{
    return "Couldn't reopen "_L1 + plan.name();
}

QCoro::Task<> SessionActivation::reopenSavedSession(AgentSession card)
{
    const std::stop_token stop = m_life.token();
    // A thread is never launched anew from here: it is focused, and the resulting line becomes the
    // status, whether it was shown or not.
    if (T3CodeDiscovery::isThread(card)) {
        const auto focused = co_await SessionVoiceControl::focusOnScreen(card);
        if (!stop.stop_requested())
            m_app.activity()->setStatusMessage(focused.line);
        co_return;
    }

    // Awaited rather than just started, so the caller keeps the card's id marked as reopening
    // until the pane has answered.
    if (SessionHostAppPolicy::isHerdrSurface(card))
        co_return co_await focusHerdrPane(card, u"Herdr focus"_s);

    const ReopenPlan plan(card);
    report(u"Resuming %1…"_s.arg(plan.name()), u"Resume session"_s, plan.name() + u" · "_s + plan.resumeNote);
    const QString folder = co_await Background::ResultOf(
        [plan, home = Platform::current().folders.home] { return plan.existingFolder(home); });
    if (stop.stop_requested())
        co_return;
    // The route depends on the folder found, so it can be chosen only after the lookup. Routes not
    // named here, the two terminal ones among them, go to relaunchAgent, which works out the same
    // route again from the plan and the folder.
    switch (plan.route(folder)) {
    case Route::Cursor: co_return co_await openCursorWorkspace(plan, folder);
    case Route::Transcript: co_return co_await focusTranscript(plan);
    case Route::None:
        co_return reportFailure(card.sourceLabel() + u" isn’t running — no path to reopen"_s,
                                plan.name() + " has no live process or folder"_L1);
    default: co_return co_await relaunchAgent(plan, folder);
    }
}

QCoro::Task<> SessionActivation::openCursorWorkspace(ReopenPlan plan, QString folder)
{
    const std::stop_token stop = m_life.token();
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForRequest);
    // Without a folder Cursor is opened by itself. Either way a single task results, and the line
    // below waits for it.
    auto launch = folder.isEmpty() ? MacAppLauncher::openApp(u"Cursor"_s) : MacAppLauncher::openCursorWorkspace(folder);
    const MacActionResult launched = co_await launch;
    if (stop.stop_requested())
        co_return;
    if (!MacAppLauncher::hasRun(launched))
        co_return reportFailure(failureStatus(plan), launched.detail);
    report(u"Opened Cursor · "_s + plan.project, u"Reopened"_s, launched.detail);
}

QCoro::Task<> SessionActivation::relaunchAgent(ReopenPlan plan, QString folder)
{
    const std::stop_token stop = m_life.token();
    SessionsState &sessions = *m_app.sessions();
    const Route route = plan.route(folder);
    // Collected before the launch, to tell the new agent's card from those already there. A card
    // without a process adds 0, so later cards without one are ruled out as well.
    QSet<int> formerPids;
    for (const AgentSession &card : sessions.agentSessions())
        formerPids << card.cliPidOrZero();

    // Only this route starts in the folder that was found; the others keep the plan's own. The
    // same value serves below to recognise the new card, so launch and search must agree on it.
    const QString cwd = route == Route::TerminalAtExistingPath ? folder : plan.cwd;
    // One second of slack for start times that are recorded a little early. With the clock at 10.0
    // s the limit is 9.0 s: a process noted at 9.4 s counts as new, one at 8.9 s does not. It must
    // be taken before the launch.
    const QDateTime opened = Platform::current().clock->now().addSecs(-1);
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForRequest);
    const MacActionResult launched = co_await MacAppLauncher::openAgentCLI(
        plan.kind, cwd, plan.resume, std::nullopt, {}, SessionResumePolicy::agentFolder(plan.session));
    if (stop.stop_requested())
        co_return;
    const bool isTerminalRoute = route == Route::TerminalAtExistingPath || route == Route::TerminalByResumeToken;
    const QString activity = isTerminalRoute ? u"Resumed CLI"_s : u"Reopened"_s;
    const QString detail = launched.detail + u" · "_s + plan.resumeNote;
    if (!MacAppLauncher::hasRun(launched))
        co_return reportFailure(failureStatus(plan) + u": "_s + launched.detail, detail);

    // Has to come before the refresh, which should not rest on a lookup made before the agent was
    // launched.
    SessionIslandStore::shared().forgetLookupScan();
    co_await sessions.refreshSessionsAndWait(Force::Yes);
    if (stop.stop_requested())
        co_return;
    // An agent that ran in that folder before has another session.
    const auto isReopened = [&](const AgentSession &card) {
        return !formerPids.contains(card.cliPidOrZero())
            && plan.mayHaveBecome(card, cwd, Platform::current().folders.home);
    };
    const QList<AgentSession> cards = sessions.visibleAgentSessions();
    const auto reopened = std::ranges::find_if(cards, isReopened);
    // Three cases: no card yet, so wait for one; a card on the route with a found folder, so bring
    // its window forward; a card on another route, where nothing more is done.
    if (reopened == cards.end()) // until the starting agent is listed, another click must not open it once more
        co_await sessions.waitForAgentSession(plan.kind, cwd, 3500ms, formerPids);
    else if (route == Route::TerminalAtExistingPath)
        co_await SessionVoiceControl::focusOnScreen(*reopened, Terminals::Reach::Screen);
    // An opened terminal does not prove that the agent runs, so it gets time to fail first. The
    // card's id stays marked as reopening meanwhile, and further clicks on it are ignored.
    co_await Platform::current().clock->sleep(firstSteps, stop);
    // The lambda takes just the kind and the time, not this object, so it may run on after a stop.
    const bool isBack = co_await Background::ResultOf([kind = plan.kind, opened] { return isRunning(kind, opened); });
    // One check is enough for the waits since the cards were read, as no member is used between
    // them.
    if (stop.stop_requested())
        co_return;
    // An agent in the home folder has no card, so it isn't known whether it runs.
    if (!isBack && ProjectFolders::isGenericHomeCwd(cwd, Platform::current().folders.home))
        report(u"Opened a terminal for "_s + plan.name(), activity, detail);
    else if (isBack)
        report((plan.isResumed() ? u"Resumed "_s : u"Opened "_s) + plan.name(), activity, detail);
    else
        reportFailure(plan.name() + u" was not seen to start — its window says why"_s, detail);
}

// Nothing is launched on this route. If the session can't be shown, that counts as a failed
// reopening.
QCoro::Task<> SessionActivation::focusTranscript(ReopenPlan plan)
{
    const std::stop_token stop = m_life.token();
    const auto focused = co_await SessionVoiceControl::focusOnScreen(plan.session);
    if (stop.stop_requested())
        co_return;
    if (!focused.isShown)
        co_return reportFailure(failureStatus(plan), focused.line);
    report("Focused "_L1 + plan.name(), u"Focused on screen"_s, focused.line);
}
