#include "App/Turn/ToolLoopBindings.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Turn/NotchContextBrief.h"
#include "App/Turn/TurnBriefs.h"
#include "App/Turn/TurnTexts.h"
#include "Desktop/Workspace/DesktopVisibility.h"
#include "Platform/Background.h"
#include "Platform/Text.h"
#include "Sessions/Briefs/SessionBriefs.h"
#include "Sessions/Launch/TerminalWindowTiler.h"
#include "Settings/BrainSettings.h"
#include "Windows/MacAppLauncher.h"

using namespace Qt::StringLiterals;
using RivuderoToolLoop::Host;
using OptionalText = Host::OptionalText;

namespace {

constexpr QLatin1StringView appUnavailable("App unavailable");

/// The application, for as long as the turn runs.
struct Link
{
    AppState *app;
    std::stop_token stop;
    std::shared_ptr<OpenQuestion> asked; ///< none for the realtime model
    std::optional<QString> question = {}; ///< in the user's own words; if none, the user's latest words count

    bool isRealtime() const { return !asked; }
    AskedAt place() const
    {
        const bool isThere = asked ? asked->request.intentSourceText.has_value() : TalkSurfaces::isInHud(*app);
        return isThere ? AskedAt::Companion : AskedAt::Elsewhere;
    }
    bool isGone() const { return stop.stop_requested(); }

    void note(const QString &title, const OptionalText &detail = {}) const
    {
        if (!isGone())
            app->activity()->pushActivity(ActivityKind::Tool, title, detail);
    }
};

MacActionResult unavailable(const QString &tool)
{
    return MacActionResult::failed(tool, appUnavailable);
}

/// False if the application is gone by then.
QCoro::Task<bool> refreshSessions(Link link, Force force = Force::No)
{
    if (!link.isGone())
        co_await link.app->sessions()->refreshSessionsAndWait(force, link.stop);
    co_return !link.isGone();
}

Host::Answer notchContext(Link link)
{
    co_return link.isGone() ? QString() : co_await notchContextBrief(*link.app, link.place());
}

Host::Answer turnContext(Link link)
{
    co_return link.isGone() ? QString() : co_await turnContextBrief(*link.app, link.place());
}

Host::Answer sessionUpdates(Link link, OptionalText query)
{
    if (!co_await refreshSessions(link))
        co_return appUnavailable;
    link.note(link.isRealtime() ? u"Session updates"_s : u"Session update"_s, query.value_or(u"all"_s));
    const QList<AgentSession> sessions = link.app->sessions()->visibleAgentSessions();
    co_return co_await Background::ResultOf([=] { return SessionVoiceControl::updatesBrief(query, sessions); });
}

Host::Answer sessionHistory(Link link, OptionalText query, int limit)
{
    if (!co_await refreshSessions(link))
        co_return appUnavailable;
    link.note(u"Session history"_s, query.value_or(u"latest"_s));
    const QList<AgentSession> sessions = link.app->sessions()->visibleAgentSessions();
    co_return co_await Background::ResultOf([=] { return SessionVoiceControl::historyBrief(query, sessions, limit); });
}

Host::Answer dayRecap(Link link, int daysAgo, int days)
{
    if (!co_await refreshSessions(link))
        co_return appUnavailable;
    link.note(u"Day recap"_s, u"island sessions"_s);
    co_return co_await TurnBriefs::dayRecapBriefNow(link.app, daysAgo, days);
}

QCoro::Task<Result<PreparedOrder, OrderResult>> prepareOrder(Link link, QString query, QString message, QString mode)
{
    if (link.isGone())
        co_return OrderResult{unavailable(u"continue_session"_s)};
    co_return co_await link.app->delegation()->prepareOrder(query, message, mode, link.question);
}

QCoro::Task<OrderResult> sendOrder(Link link, PreparedOrder order)
{
    if (link.isGone())
        co_return OrderResult{unavailable(u"continue_session"_s)};
    co_return co_await link.app->delegation()->sendOrder(order, link.stop);
}

QString engineLabel()
{
    using enum BrillhavenSettings::OrchestratorEngine;
    switch (BrillhavenSettings::orchestratorEngine()) {
    case Pi: return u"Pi SDK"_s;
    case Vaviru: return u"Vaviru"_s;
    case Native: break;
    }
    return u"Native loop"_s;
}

Host::Order dispatchTask(Link link, QString words)
{
    const QString tool = u"run_agent_task"_s;
    if (link.isGone())
        co_return OrderResult{unavailable(tool)};
    DelegationState &delegation = *link.app->delegation();
    const QString task = delegation.polishSidecarTask(words);
    link.note(link.isRealtime() ? u"Dispatch to Grok agent"_s : u"Agent run (%1)"_s.arg(engineLabel()),
              Text::first(task, 200));
    const SidecarResult result = co_await delegation.dispatchAndWait(task, delegation.inferCwd(task));
    const MacActionResult action = result.isDone ? MacActionResult{.action = tool, .detail = u"sidecar agent."_s}
                                                 : MacActionResult::failed(tool, u"sidecar agent."_s);
    co_return OrderResult{.action = action, .narration = result.narration, .lastWord = result.lastWord};
}

Host::Action sidecarTool(Link link, QString tool, QJsonObject /*args*/, OptionalText /*cwd*/)
{
    co_return link.isGone() ? unavailable(tool)
                            : MacActionResult::failed(tool, TurnTexts::sidecarToolRefusal.toString());
}

Host::Action desktopOverview(Link link, OptionalText path)
{
    if (link.isGone())
        co_return unavailable(u"read_desktop"_s);
    if (!path || path->isEmpty()) {
        link.note(u"Read Desktop"_s);
        co_return co_await Background::ResultOf([] { return DesktopVisibility::listPath({}); });
    }
    link.note(u"List path"_s, path);
    co_return co_await Background::ResultOf([=] { return DesktopVisibility::listPath(*path); });
}

Host::Action createFolder(Link link, QString path)
{
    link.note(u"Create folder"_s, path);
    co_return co_await Background::ResultOf([=] { return DesktopVisibility::createFolder(path); });
}

Host::Answer listOpenWindows(Link link)
{
    link.note(u"List open windows"_s);
    co_return co_await Background::ResultOf([] { return DesktopVisibility::listOpenWindows(); });
}

Host::Action openApp(Link link, QString name)
{
    link.note(u"Open app"_s, name);
    return MacAppLauncher::openApp(name);
}

Host::Action revealInFinder(Link link, OptionalText path)
{
    link.note(u"Show in file manager"_s, path.value_or(u"Desktop"_s));
    return MacAppLauncher::revealInFinder(path.value_or(QString()));
}

Host::Action openTerminal(Link link, OptionalText cwd, OptionalText command)
{
    QStringList parts;
    if (cwd && !cwd->isEmpty())
        parts << *cwd;
    if (command && !command->isEmpty())
        parts << "cmd: "_L1 + Text::clipped(*command, 240, 237);
    link.note(command ? u"Open Terminal + cmd"_s : u"Open Terminal"_s,
              parts.isEmpty() ? u"default"_s : parts.join(u" · "_s));
    return MacAppLauncher::openTerminal(cwd.value_or(QString()), command.value_or(QString()), {}, link.stop);
}

MacActionResult afterTiling(const Link &link, const QString &tool, const QString &title,
                            const TerminalArrangeReport &report)
{
    using enum MacActionResult::Status;
    constexpr MacActionResult::Status statuses[] = {Ok, Partial, Failed}; // as the report's outcomes
    const QString summary = report.chatSummary();
    const MacActionResult result{.status = statuses[int(report.outcome())], .action = tool, .detail = summary};
    if (link.isGone())
        return result;
    if (link.isRealtime())
        link.app->activity()->pushActivity(ActivityKind::Lifecycle, title, summary.section(u'\n', 0, 0));
    link.app->island()->open(IslandState::Opening::Result);
    return result;
}

Host::Action tileSessions(Link link, QString tool, OptionalText layout)
{
    const TerminalWindowTiler::Request request{layout.value_or(QString()), u"sessions"_s,
                                               link.app->sessions()->visibleAgentSessions(), true};
    const TerminalArrangeReport report = co_await TerminalWindowTiler::arrangeReport(request);
    co_return afterTiling(link, tool, u"Sessions organized"_s, report);
}

Host::Action arrangeTerminals(Link link, OptionalText layout, OptionalText scope, std::optional<bool> detachTabs)
{
    const QString tool = u"arrange_terminals"_s;
    if (!co_await refreshSessions(link, Force::Yes))
        co_return unavailable(tool);
    if (scope.value_or(QString()).toLower() == "sessions"_L1)
        co_return co_await tileSessions(link, tool, layout);

    const QString tabs = detachTabs == true ? u" + detach tabs"_s
        : detachTabs && link.isRealtime()   ? QString()
                                            : u" + auto-tabs"_s;
    link.note(u"Arrange terminals"_s,
              u"%1 / %2%3"_s.arg(layout.value_or(u"auto"_s), scope.value_or(u"active"_s), tabs));
    const TerminalWindowTiler::Request request{layout.value_or(QString()), scope.value_or(QString()),
                                               link.app->sessions()->agentSessions(), detachTabs.value_or(false)};
    const TerminalArrangeReport report = co_await TerminalWindowTiler::arrangeReport(request);
    co_return afterTiling(link, tool, u"Windows arranged"_s, report);
}

Host::Action organizeSessions(Link link, OptionalText layout)
{
    const QString tool = u"organize_sessions"_s;
    if (!co_await refreshSessions(link, Force::Yes))
        co_return unavailable(tool);
    link.note(u"Organize sessions"_s, layout.value_or(u"auto"_s));
    co_return co_await tileSessions(link, tool, layout);
}

MacActionResult configureZuveZurez(const Link &link, const OptionalText &ttsProfile, const OptionalText &ttsEndpoint,
                                   const OptionalText &voiceBackend, const OptionalText &animeVoiceRef)
{
    if (link.isGone())
        return unavailable(u"configure_open_voice"_s);
    const MacActionResult result =
        link.app->talk()->configureZuveZurez(ttsProfile, ttsEndpoint, voiceBackend, animeVoiceRef);
    link.note(u"Configure open voice"_s, result.detail);
    return result;
}

void onTool(const Link &link, const QString &tool, Host::ToolPhase phase)
{
    link.note((phase == Host::ToolPhase::End ? "Finished "_L1 : "Using "_L1) + tool);
    if (phase != Host::ToolPhase::Start || link.isGone())
        return;
    link.app->talk()->showTurnStatus(AgentStatus::Tooling);
    link.app->talk()->setAvatarAnim(u"thinking"_s);
    link.asked->noteTool(tool);
}

Host hostOf(const Link &link, const QString &workspace)
{
    const auto bound = [&link](auto action) { return std::bind_front(action, link); };
    return {.notchContext = bound(notchContext),
            .turnContext = bound(turnContext),
            .sessionUpdates = bound(sessionUpdates),
            .sessionHistory = bound(sessionHistory),
            .dayRecap = bound(dayRecap),
            .prepareOrder = bound(prepareOrder),
            .sendOrder = bound(sendOrder),
            .dispatchTask = bound(dispatchTask),
            .sidecarTool = bound(sidecarTool),
            .desktopOverview = bound(desktopOverview),
            .createFolder = bound(createFolder),
            .listOpenWindows = bound(listOpenWindows),
            .openApp = bound(openApp),
            .revealInFinder = bound(revealInFinder),
            .openTerminal = bound(openTerminal),
            .arrangeTerminals = bound(arrangeTerminals),
            .organizeSessions = bound(organizeSessions),
            .configureZuveZurez = bound(configureZuveZurez),
            .sessionWorkspace = [workspace] { return workspace; },
            .caller = link.isRealtime() ? Host::Caller::Realtime : Host::Caller::Turn};
}

} // namespace

Host toolLoopHost(AppState &app, const std::stop_token &stop)
{
    return hostOf({&app, stop, nullptr}, {});
}

Host toolLoopHost(AppState &app, const QString &workspace, const std::shared_ptr<OpenQuestion> &question)
{
    const TurnRequest &request = question->request;
    const Link link{&app, question->token(), question, request.intentSourceText.value_or(request.userText)};
    Host host = hostOf(link, workspace);
    host.onStatus = [question](const QString &status) { question->showProgress(status); };
    host.onTool = std::bind_front(onTool, link);
    host.confirm = std::bind_front(&OpenQuestion::confirm, question);
    host.waitingCalls = [&app] { return app.chat()->confirmFlow()->waitingCalls(); };
    host.untilShown = std::bind_front(&OpenQuestion::untilShown, question);
    return host;
}
