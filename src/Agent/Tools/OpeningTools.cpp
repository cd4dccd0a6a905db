#include "Agent/Approval/AskBeforeStarting.h"
#include "Agent/Tools/ToolTable.h"
#include "Sessions/Launch/AgentLauncher.h"

using namespace Qt::StringLiterals;
using namespace ToolTable;
using Caller = RivuderoToolLoop::Host::Caller;

static Action openApp(const Use &use)
{
    return use.host.openApp(use.args.text(u"name"));
}

static Action openPath(const Use &use)
{
    const ToolArguments &args = use.args;
    const QString target =
        args.optionalText(u"target").value_or(args.optionalText(u"url").value_or(args.text(u"path"))).trimmed();
    return target.isEmpty() ? failed(u"open_path"_s, u"open_path needs target (URL, file, or folder)."_s)
                            : MacAppLauncher::openPathOrURL(target);
}

static Action revealInFinder(const Use &use)
{
    return use.host.revealInFinder(use.args.trimmedText(u"path"));
}

static Order withNote(Action opening, QString note)
{
    using enum MacActionResult::Status;
    const MacActionResult result = co_await opening;
    const bool isTold = result.detail.contains("bare shell"_L1, Qt::CaseInsensitive);
    co_return {result, isTold || result.status == Blocked || result.status == Failed ? QString() : note};
}

static Order openTerminal(const Use &use)
{
    const auto command = use.args.trimmedText(u"command");
    QString note;
    if (command)
        note = u"NOTE: only the user sees what it prints, and whether it succeeds."_s;
    else if (use.host.caller != Caller::Realtime) // brains take a bare shell for the way to an agent
        note = u"NOTE: bare Terminal shell only. For Grok CLI use open_grok."_s;
    return withNote(use.host.openTerminal(use.args.trimmedText(u"cwd"), command), note);
}

static Aim commandIn(const Use &use)
{
    return aimed(use.args.trimmedText(u"command") ? CallTarget{.effect = CallTarget::Anything, .needsClick = true}
                                                  : CallTarget{.effect = CallTarget::Harmless});
}

static Action openGrok(const Use &use)
{
    return MacAppLauncher::openAgentCLI(LiveAgentKind::Grok, use.args.text(u"cwd").trimmed(), {}, {}, {}, {}, use.stop);
}

static Action openAgent(const Use &use)
{
    const auto kind = AgentRoutingPolicy::resolve(use.args.text(u"agent").trimmed());
    return kind ? MacAppLauncher::openAgentCLI(*kind, use.args.text(u"cwd").trimmed(), {}, {}, {}, {}, use.stop)
                : ended(AgentRoutingPolicy::failedResult(u"open_agent"_s, kind.error()));
}

static Aim agentIn(LiveAgentKind kind, QString folder)
{
    const auto warning = co_await AskBeforeStarting::warningOf(kind, folder);
    co_return CallTarget{.details = warning, .effect = warning ? CallTarget::Anything : CallTarget::Usual};
}

static Aim newAgent(const Use &use)
{
    const auto kind =
        AgentRoutingPolicy::resolve(use.tool == "open_grok"_L1 ? u"grok"_s : use.args.text(u"agent").trimmed());
    return kind ? agentIn(*kind, use.args.text(u"cwd").trimmed()) : aimed(CallTarget()); // the tool says what is wrong
}

static Action arrangeTerminals(const Use &use)
{
    return use.host.arrangeTerminals(use.args.optionalText(u"layout"), use.args.optionalText(u"scope"),
                                     use.args.boolArg(u"detach_tabs"));
}

Rows ToolTable::openingRows()
{
    static constexpr Row rows[] = {
        {u"list_open_windows", [](const Use &use) { return use.host.listOpenWindows(); }},
        {u"open_app", openApp, Row::StayWithUser},
        {u"open_path", openPath, Row::StayWithUser},
        {u"reveal_in_finder", revealInFinder, Row::StayWithUser},
        {u"open_terminal", openTerminal, Row::StayWithUser, commandIn},
        {u"open_grok", openGrok, Row::StayWithUser, newAgent},
        {u"open_agent", openAgent, Row::StayWithUser, newAgent},
        {u"arrange_terminals", arrangeTerminals, Row::StayWithUser},
        {u"organize_sessions",
         [](const Use &use) { return use.host.organizeSessions(use.args.trimmedText(u"layout")); }},
    };
    return rows;
}
