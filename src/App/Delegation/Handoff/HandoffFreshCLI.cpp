#include "App/Delegation/Handoff/Handoff.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Launch/AgentLauncher.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/ContinueSessionPolicy.h"
#include "Sessions/Orders/OrderReceipt.h"
#include "Sessions/SessionResumePolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto newSessionLimit = 3500ms;
constexpr auto beginningTime = 10s;

/// Whether a program other than a shell runs in the folder: a shell alone says that the agent has ended, or was not
/// found.
static bool runsAgentIn(const QString &folder, const QDateTime &since)
{
    const Processes &processes = *Platform::current().processes;
    return std::ranges::any_of(processes.all(), [&](int pid) {
        const auto status = processes.status(pid);
        return status && status->startedAt >= since && processes.folder(pid) == folder
            && !Text::isAmong(Paths::lastComponent(processes.executable(pid)),
                              {u"", u"sh", u"dash", u"bash", u"zsh", u"ksh", u"fish"});
    });
}

static bool startsWithOrder(const ContinueSessionWork &work)
{
    return !work.openFolderOnly && LiveAgentKinds::takesOrderAsArgument(work.agentKind)
        && (!work.resumed || CodingAgents::of(work.agentKind).commandLine->resumesWithOrder);
}

QCoro::Task<OrderResult> Handoff::continueInFreshCLI()
{
    const AgentSession agent = ContinueSessionPolicy::freshAgent(m_work);
    // A starting agent drops what is pasted, or asks whether to trust the folder. An order that is an argument waits
    // for that.
    const bool carriesOrder = startsWithOrder(m_work);
    QStringList keys;
    if (!m_work.openFolderOnly)
        keys << ContinueSessionPolicy::freshStartKey(m_work, agent);
    if (const auto repeat = claim(keys))
        co_return *repeat;

    const QDateTime opened = Platform::current().clock->now().addSecs(-1);
    co_await openFreshContinueCLI(carriesOrder ? m_text : QString());
    m_mayHaveArrived = carriesOrder && m_work.openedFreshCLI;
    if (m_stop.stop_requested())
        co_return stopped();
    m_work.target = agent;
    if (!m_work.openedFreshCLI) {
        settle(keys, false);
        co_return continueLaunchFailedLine(registerTrack(m_text, u"fresh CLI"_s), m_work.openCLINote.detail);
    }

    co_await adoptFreshContinueSession();
    if (m_stop.stop_requested())
        co_return stopped();
    if (m_work.openFolderOnly)
        co_return openFolderOnlyContinueLine();

    if (carriesOrder)
        co_return co_await followFreshOrder(agent, keys, opened);
    co_return co_await orderStartedCLI(keys);
}

QCoro::Task<OrderResult> Handoff::orderStartedCLI(QStringList keys)
{
    co_await Platform::current().clock->sleep(AgentReadinessPolicy::startUpTime, m_stop);
    if (!m_stop.stop_requested() && !m_work.target->cliPid)
        co_await adoptFreshContinueSession();
    if (m_stop.stop_requested())
        co_return stopped();
    const OrderResult result = co_await finishContinueHandoff();
    if (!m_quit.stop_requested())
        settle(keys, m_mayHaveArrived);
    co_return result;
}

QCoro::Task<OrderResult> Handoff::followFreshOrder(AgentSession agent, QStringList keys, QDateTime opened)
{
    const QString cwd = agent.cwd;
    const bool hasBegun = co_await OrderReceipt::comesTo(*m_work.target, m_text, m_mark, beginningTime, m_stop);
    const bool isAlive = hasBegun || co_await Background::ResultOf([cwd, opened] { return runsAgentIn(cwd, opened); });
    if (m_stop.stop_requested())
        co_return stopped();
    settle(keys, isAlive);
    const QString name = LiveAgentKinds::displayName(m_work.agentKind);
    const Track track = registerTrack(m_text, u"live paste after fresh CLI"_s);
    if (!isAlive && std::exchange(m_work.resumed, std::nullopt)) {
        m_work.hasLostConversation = true;
        m_work.openedFreshCLI = false;
        co_return co_await continueInFreshCLI();
    }
    if (!isAlive)
        co_return continueLaunchFailedLine(track, u"%1 ended at once; its window says why."_s.arg(name));
    if (!hasBegun) {
        co_return continueUnseenLine(
            track,
            u"%1 has started in %2 with the order, but has not begun yet. If it doesn't soon, its window tells why: it may "
            "want you to sign in, or to say whether you trust the folder."_s.arg(name, cwd));
    }
    const QString refusal = co_await OrderReceipt::refusal(*m_work.target, m_mark, m_stop);
    if (m_stop.stop_requested())
        co_return stopped();
    if (!refusal.isEmpty()) {
        const QString reason =
            u"%1 has started in %2 and has the order, but answered \"%3\"."_s.arg(name, cwd, refusal);
        co_return continueUnconfirmedLine(track, reason, reason);
    }
    const QString loss = m_work.hasLostConversation
        ? u" It knows nothing of the last conversation, which could not be taken up again."_s
        : QString();
    const QString result = m_work.resumed
        ? u"Resumed %1 in %2, in its last conversation, with the order."_s.arg(name, cwd)
        : u"Started %1 in %2 with the order."_s.arg(name, cwd) + loss;
    showAsSent(track, result, [agent, formerPids = m_formerPids](const AgentSession &card) {
        return card.source == agent.source && card.cwd == agent.cwd && card.cliPid
            && !formerPids.contains(*card.cliPid);
    });
    const MacActionResult action = report(Status::Ok, u"Opened %1 CLI at %2 with the work order."_s.arg(name, cwd),
                                          {{u"cwd"_s, cwd}, {u"via"_s, u"open_agent_cli"_s}});
    co_return sent(action, track, (m_work.resumed ? u"the reopened %1"_s : u"a new %1 window"_s).arg(name), result,
                   loss);
}

QCoro::Task<> Handoff::openFreshContinueCLI(QString order)
{
    const QString cwd = m_work.desiredCwd.value_or(QString());
    for (const AgentSession &card : m_app.sessions()->agentSessions())
        m_formerPids << card.cliPidOrZero();
    m_app.activity()->pushActivity(ActivityKind::Tool,
                                   u"Open %1 at project"_s.arg(LiveAgentKinds::displayName(m_work.agentKind)), cwd);
    co_await KeyFocus::shared().pauseInTyping(m_stop);
    if (m_stop.stop_requested())
        co_return;
    // A user who only has an agent opened goes on to type there: its window may take the keyboard.
    using enum KeyFocus::Opening;
    KeyFocus::shared().beforeOpening(m_work.openFolderOnly ? ForRequest : ByItself);
    m_work.openCLINote = co_await MacAppLauncher::openAgentCLI(
        m_work.agentKind, cwd,
        m_work.resumed ? SessionResumePolicy::modeForReopen(*m_work.resumed) : SessionResumeMode(), std::nullopt, order,
        m_work.resumed ? SessionResumePolicy::agentFolder(*m_work.resumed) : QString(), m_stop);
    m_work.openedFreshCLI = MacAppLauncher::hasRun(m_work.openCLINote);
}

/// Finds the card of the agent that was just started. If that is late, no older agent's card takes its place.
QCoro::Task<> Handoff::adoptFreshContinueSession()
{
    const QString cwd = m_work.desiredCwd.value_or(QString());
    const auto found =
        co_await m_app.sessions()->waitForAgentSession(m_work.agentKind, cwd, newSessionLimit, m_formerPids);
    if (found)
        m_work.adopt(*found);
    else
        m_work.resolvedQuery = LiveAgentKinds::sessionSource(m_work.agentKind) + u' ' + Paths::lastComponent(cwd);
}

OrderResult Handoff::openFolderOnlyContinueLine()
{
    const QString cwd = m_work.desiredCwd.value_or(QString());
    const QString name = LiveAgentKinds::displayName(m_work.agentKind);
    const Track track = registerTrack(u"Open %1 workspace at %2"_s.arg(name, cwd), u"fresh CLI workspace"_s);
    m_tracks.mark(track.id, SessionTrackRegistry::TrackStatus::Running, u"opened at cwd"_s);
    const QString opened = u"Opened %1 in %2."_s.arg(name, Paths::lastComponent(cwd));
    const MacActionResult result =
        report(Status::Ok, opened,
               {{u"cwd"_s, cwd}, {u"via"_s, u"open_agent_cli"_s}, {u"query"_s, Text::first(m_work.originalQuery, 80)}});
    m_app.island()->open(IslandState::Opening::Result);
    return done(result, opened);
}
