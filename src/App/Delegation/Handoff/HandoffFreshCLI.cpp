#include "App/Delegation/Handoff/Handoff.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Launch/AgentLauncher.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/ContinueSessionPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto newSessionLimit = 3500ms;

QCoro::Task<QString> Handoff::continueInFreshCLI()
{
    ContinueSessionWork fresh = m_work;
    const AgentSession agent = ContinueSessionPolicy::freshAgent(m_work);
    fresh.setMatched({agent});
    fresh.openedFreshCLI = true;
    const QString text = ContinueSessionPolicy::continuePasteMessage(fresh);
    // An agent that starts drops what is pasted, or asks whether to trust the folder. An argument waits for both.
    const bool carriesOrder = !m_work.openFolderOnly && LiveAgentKinds::takesOrderAsArgument(m_work.agentKind);
    const QString order = carriesOrder ? ContinueSessionPolicy::composeAgentMessage(fresh, text) : QString();
    QStringList keys;
    if (!m_work.openFolderOnly)
        keys << ContinueSessionPolicy::freshStartKey(m_work.agentKind, agent.cwd, text);
    if (const auto repeat = claim(keys))
        co_return *repeat;

    co_await openFreshContinueCLI(order);
    if (m_stop.stop_requested())
        co_return stoppedLine();
    if (!m_work.openedFreshCLI) {
        settle(keys, false);
        if (ContinueSessionPolicy::mayFallBackToTarget(m_work, m_home))
            co_return co_await finishContinueHandoff();
        m_work.setMatched({agent});
        co_return continueLaunchFailedLine(registerTrack(text, u"fresh CLI"_s));
    }

    m_work.setMatched({agent});
    co_await adoptFreshContinueSession();
    if (m_stop.stop_requested())
        co_return stoppedLine();
    if (m_work.openFolderOnly)
        co_return openFolderOnlyContinueLine();

    if (!carriesOrder) {
        co_await Platform::current().clock->sleep(AgentReadinessPolicy::startUpTime, m_stop);
        if (!m_stop.stop_requested() && !m_work.target->cliPid)
            co_await adoptFreshContinueSession();
        if (m_stop.stop_requested())
            co_return stoppedLine();
        const QString line = co_await finishContinueHandoff();
        if (!m_stop.stop_requested())
            settle(keys, m_mayHaveArrived);
        co_return line;
    }

    settle(keys, true);
    const QString name = LiveAgentKinds::displayName(m_work.agentKind);
    const QString result = u"Started %1 in %2 with the order. If it asks whether to trust the folder, it begins once "
                           "that is answered. inject=argument"_s.arg(name, agent.cwd);
    const Track track = registerTrack(order, u"live paste after fresh CLI"_s);
    showAsSent(track, result, [agent, formerPids = m_formerPids](const AgentSession &card) {
        return card.source == agent.source && card.cwd == agent.cwd && card.cliPid
            && !formerPids.contains(*card.cliPid);
    });
    co_return report(Status::Ok, u"Opened %1 CLI at %2 with the work order."_s.arg(name, agent.cwd),
                     {{u"cwd"_s, agent.cwd}, {u"via"_s, u"open_agent_cli"_s}})
        + u'\n' + SessionTrackRegistry::narrateDelegation(track, u"a new %1 window"_s.arg(name), result);
}

QCoro::Task<> Handoff::openFreshContinueCLI(QString order)
{
    const QString cwd = m_work.desiredCwd.value_or(QString());
    for (const AgentSession &card : m_app.sessions()->agentSessions())
        m_formerPids << card.cliPidOrZero();
    m_app.activity()->pushActivity(ActivityKind::Tool,
                                   u"Open %1 at project"_s.arg(LiveAgentKinds::displayName(m_work.agentKind)), cwd);
    m_work.openCLINote = co_await MacAppLauncher::openAgentCLI(m_work.agentKind, cwd, {}, std::nullopt, order);
    m_work.openedFreshCLI = Text::startsWithAny(m_work.openCLINote, {u"OK:", u"PARTIAL:"})
        && !m_work.openCLINote.contains("could not auto-run"_L1);
}

/// When its card is late, no older one takes its place.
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

QString Handoff::openFolderOnlyContinueLine()
{
    const QString cwd = m_work.desiredCwd.value_or(QString());
    const QString name = LiveAgentKinds::displayName(m_work.agentKind);
    const Track track = registerTrack(u"Open %1 workspace at %2"_s.arg(name, cwd), u"fresh CLI workspace"_s);
    m_tracks.mark(track.id, SessionTrackRegistry::TrackStatus::Running, u"opened at cwd"_s);
    const QString line =
        report(Status::Ok, u"Opened %1 CLI at %2 (fresh workspace — no switch-cwd handoff)."_s.arg(name, cwd),
               {{u"cwd"_s, cwd}, {u"via"_s, u"open_agent_cli"_s}, {u"query"_s, Text::first(m_work.originalQuery, 80)}});
    m_app.island()->expandIslandIfAllowed(IslandState::Pin::Yes);
    return u"%1\n%2\nSPEAK_NOW (mandatory): Confirm %3 is open in %4. Do not claim you pasted a workspace-switch "
           "order.\n%5"_s.arg(
               line, m_work.openCLINote, name, Paths::lastComponent(cwd),
               SessionTrackRegistry::narrateDelegation(track, name + " CLI @ "_L1 + cwd, m_work.openCLINote));
}
