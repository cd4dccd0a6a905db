#include "Agent/Tools/ToolTable.h"

#include "Agent/Tools/MailTools.h"
#include "Agent/Tools/OrganizerTools.h"
#include "Agent/Tools/ScheduleTools.h"
#include "Browser/Harness/BrowserHarnessService.h"
#include "Desktop/Connectors/ConnectorToolPolicy.h"
#include "Desktop/Control/DesktopMacTools.h"
#include "Desktop/Control/DesktopMediaHelpers.h"
#include "Desktop/DesktopAuditLog.h"
#include "Desktop/Harness/DesktopHarnessService.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/SidecarPolicy.h"
#include "Sessions/Launch/AgentLauncher.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using ToolTable::Use;
using Caller = RivuderoToolLoop::Host::Caller;
using Answer = QCoro::Task<QString>;
using Action = QCoro::Task<MacActionResult>;

constexpr int historyLength = 40;

static Answer said(QString text)
{
    co_return text;
}

static Answer failed(const Use &use, QStringView reason)
{
    return said(u"FAILED: %1 — %2"_s.arg(use.tool, reason));
}

static Answer lineOf(Action action)
{
    co_return (co_await action).toolLine();
}

/// Runs an action, and tells the brain how it ended.
template<auto action>
static Answer acted(const Use &use)
{
    return lineOf(action(use));
}

/// For what brings another window to the front. Whoever has begun to write keeps the keys.
static Answer runInFront(Answer (*run)(const Use &), Use use)
{
    co_await KeyFocus::shared().pauseInTyping(use.stop);
    if (use.stop.stop_requested())
        co_return {};
    const auto kept = KeyFocus::shared().stay(KeyFocus::Opened::ForUser);
    co_return co_await run(use);
}

/// For what clicks and types in other programs, which may need the keys.
static Answer runWithKeys(Answer (*run)(const Use &), Use use)
{
    KeyFocus &focus = KeyFocus::shared();
    co_await focus.pauseInTyping(use.stop);
    if (use.stop.stop_requested())
        co_return {};
    const KeyFocus::Place user = focus.place();
    const bool isWriting = focus.field();
    const QString answer = co_await run(use);
    if (isWriting && !focus.field())
        focus.returnTo(user);
    co_return answer;
}

template<Answer (*run)(const Use &)>
static Answer inFront(const Use &use)
{
    return runInFront(run, use);
}

template<Answer (*run)(const Use &)>
static Answer withKeys(const Use &use)
{
    return runWithKeys(run, use);
}

template<typename Work>
static Answer inBackground(Work work)
{
    co_return co_await Background::ResultOf(work);
}

static Answer workspaceTool(const Use &use)
{
    QJsonObject args = use.args.values;
    args.remove("cwd"_L1); // the gate has judged the path by the workspace
    return inBackground([tool = use.tool, args, workspace = use.workspace, stop = use.stop] {
        return HostWorkspaceTools::execute(tool, args, workspace, stop);
    });
}

static Answer bash(const Use &use)
{
    return inBackground([args = use.args, workspace = use.workspace, stop = use.stop] {
        const QString command = args.text(u"command");
        if (!SidecarPolicy::parseHostArgv(command, {}))
            return SidecarPolicy::refuseHeavyBash(command);
        return HostWorkspaceTools::bash(command, args.text(u"cwd").trimmed(), workspace, stop);
    });
}

static Answer sessionUpdates(const Use &use)
{
    return use.host.sessionUpdates(use.args.trimmedText(u"query"));
}

static Answer sessionHistory(const Use &use)
{
    return use.host.sessionHistory(use.args.trimmedText(u"query"), use.args.intArg(u"limit").value_or(historyLength));
}

static Answer sessionLogs(const Use &use)
{
    return use.host.sessionHistory(use.args.trimmedText(u"query"), historyLength);
}

static Answer textOf(QCoro::Task<OrderResult> order)
{
    const OrderResult result = co_await order;
    const QString line = result.action.toolLine();
    co_return result.narration.isEmpty() ? line : line + u'\n' + result.narration;
}

static Answer continueSession(const Use &use)
{
    const QString query = use.args.text(u"query");
    const QString message = use.args.text(u"message");
    if (query.isEmpty() || message.isEmpty())
        return said(u"continue_session needs query and message."_s);
    return textOf(use.host.continueSession(query, message, use.args.optionalText(u"mode").value_or(u"paste"_s),
                                           use.args.isTrue(u"force")));
}

static Answer runAgentTask(const Use &use)
{
    const QString task = use.args.text(u"task");
    if (task.isEmpty())
        return said(u"run_agent_task needs task."_s);
    return use.host.caller == Caller::Realtime ? use.host.dispatchTask(task) : said(SidecarPolicy::refuseDeepRun(task));
}

static Answer readDesktop(const Use &use)
{
    const QString path = use.args.text(u"path");
    return use.host.desktopOverview(path.isEmpty() ? std::nullopt : std::optional(path));
}

static Answer createFolder(const Use &use)
{
    const auto name = use.args.trimmedText(u"name");
    return name ? use.host.createFolder(*name, use.args.trimmedText(u"parent")) : said(u"create_folder needs name."_s);
}

static Answer openPath(const Use &use)
{
    const ToolArguments &args = use.args;
    const QString target =
        args.optionalText(u"target").value_or(args.optionalText(u"url").value_or(args.text(u"path"))).trimmed();
    if (target.isEmpty())
        return said(u"FAILED: open_path — open_path needs target (URL, file, or folder)."_s);
    return lineOf(MacAppLauncher::openPathOrURL(target));
}

static Action openApp(const Use &use)
{
    return use.host.openApp(use.args.text(u"name"));
}

static Action openMail(const Use &)
{
    return MacAppLauncher::openApp(u"Mail"_s);
}

static Action revealInFinder(const Use &use)
{
    return use.host.revealInFinder(use.args.trimmedText(u"path"));
}

static Answer withBareShellNote(Action opening)
{
    using enum MacActionResult::Status;
    const MacActionResult result = co_await opening;
    if (result.detail.contains("bare shell"_L1, Qt::CaseInsensitive) || result.status == Blocked
        || result.status == Failed)
        co_return result.toolLine();
    co_return result.toolLine() + "\nNOTE: bare Terminal shell only. For Grok CLI use open_grok."_L1;
}

static Answer openTerminal(const Use &use)
{
    const auto command = use.args.trimmedText(u"command");
    Action opening = use.host.openTerminal(use.args.trimmedText(u"cwd"), command);
    return command || use.host.caller == Caller::Realtime ? lineOf(std::move(opening))
                                                          : withBareShellNote(std::move(opening));
}

static Action openGrok(const Use &use)
{
    return MacAppLauncher::openAgentCLI(LiveAgentKind::Grok, use.args.text(u"cwd").trimmed());
}

static Answer openAgent(const Use &use)
{
    const auto kind = AgentRoutingPolicy::resolve(use.args.text(u"agent").trimmed());
    if (!kind)
        return said(AgentRoutingPolicy::failedResult(use.tool, kind.error()).toolLine());
    return lineOf(MacAppLauncher::openAgentCLI(*kind, use.args.text(u"cwd").trimmed()));
}

static Answer arrangeTerminals(const Use &use)
{
    return use.host.arrangeTerminals(use.args.optionalText(u"layout"), use.args.optionalText(u"scope"),
                                     use.args.boolArg(u"detach_tabs"));
}

static Answer configureVoice(const Use &use)
{
    const ToolArguments &args = use.args;
    return said(use.host.configureZuveZurez(args.optionalText(u"tts_profile"), args.optionalText(u"tts_endpoint"),
                                            args.optionalText(u"voice_backend"), args.optionalText(u"voice_ref")));
}

static Action listLabels(const Use &use)
{
    return DesktopMacTools::macLabels(use.args.text(u"app"), use.args.intArg(u"limit").value_or(40));
}

static Action listControls(const Use &use)
{
    return DesktopMacTools::macAxSnapshot(use.args.text(u"app"), use.args.intArg(u"max_nodes").value_or(120));
}

static Action clickLabel(const Use &use)
{
    const ToolArguments &args = use.args;
    return DesktopMacTools::macClickLabel(
        {args.text(u"label"), args.text(u"app"), args.text(u"role"), args.isTrue(u"exact")}, use.stop);
}

static Action setField(const Use &use)
{
    const ToolArguments &args = use.args;
    return DesktopMacTools::macSetField(args.text(u"field"), args.text(u"value"), args.text(u"app"), use.stop);
}

static Action verifyDesktop(const Use &use)
{
    return DesktopMacTools::macVerify(use.args.text(u"note"), use.args.text(u"app"));
}

static Action ensurePlaying(const Use &use)
{
    DesktopAuditLog::append(use.tool, {});
    return DesktopMediaHelpers::ensurePlaying(use.args.text(u"app"), use.stop);
}

static Action desktopTask(const Use &use)
{
    return DesktopHarnessService::runTask(use.args.text(u"task"), use.args.isTrue(u"confirm"), use.stop);
}

static Action browserTask(const Use &use)
{
    const ToolArguments &args = use.args;
    return BrowserHarnessService::runTask(args.text(u"task"), args.text(u"page_hint"), args.isTrue(u"confirm"),
                                          use.stop);
}

static Answer blenderToolStub(const Use &use)
{
    if (!BrillhavenSettings::connectorBlenderMCP())
        return failed(use,
                      u"Blender MCP is off. Enable it in Settings → Advanced → Connectors, then opt in this tool.");
    const auto tool = ConnectorToolPolicy::tool(use.tool);
    if (tool && !(ConnectorToolPolicy::isConnectorOn(tool->connectorId) && ConnectorToolPolicy::isEnabled(*tool)))
        return failed(use, u"tool is installed but not enabled. Settings → Advanced → Connectors → enable it by name.");
    const QString command = BrillhavenSettings::connectorBlenderMCPCommand().trimmed();
    if (command.isEmpty())
        return failed(use, u"set the Blender MCP command in Settings → Advanced → Connectors.");
    return failed(use, u"no live Blender MCP client in Brillhaven yet. Command stored: %1"_s.arg(command));
}

constexpr struct
{
    std::array<QStringView, 11> names;
    Answer (*run)(const Use &);
} table[] = {
    {{u"list_dir", u"ls", u"list", u"read_file", u"read", u"grep", u"find", u"desktop_overview", u"write_file",
      u"write", u"edit"},
     workspaceTool},
    {{u"bash", u"shell"}, bash},

    {{u"read_notch_state"}, [](const Use &use) { return use.host.notchContext(); }},
    {{u"read_session_updates", u"list_sessions"}, sessionUpdates},
    {{u"read_session_history"}, sessionHistory},
    {{u"read_session_logs"}, sessionLogs},
    {{u"read_day_recap"}, [](const Use &use) { return use.host.dayRecap(); }},
    {{u"continue_session"}, continueSession},
    {{u"run_agent_task"}, runAgentTask},

    {{u"mac_labels"}, acted<listLabels>},
    {{u"mac_ax_snapshot"}, acted<listControls>},
    {{u"mac_click_label"}, withKeys<acted<clickLabel>>},
    {{u"mac_set_field"}, withKeys<acted<setField>>},
    {{u"mac_verify"}, acted<verifyDesktop>},
    {{u"media_transport"},
     acted<[](const Use &use) { return DesktopMacTools::mediaTransport(use.args.text(u"app")); }>},
    {{u"ensure_media_playing"}, acted<ensurePlaying>},
    {{u"desktop_task"}, acted<desktopTask>},
    {{u"browser_task"}, acted<browserTask>},

    {{u"notes_create"}, acted<OrganizerTools::createNote>},
    {{u"notes_search"}, acted<OrganizerTools::searchNotes>},
    {{u"notes_open"}, inFront<acted<OrganizerTools::openNote>>},
    {{u"calendar_list"}, acted<OrganizerTools::listCalendars>},
    {{u"calendar_events"}, acted<OrganizerTools::listEvents>},
    {{u"calendar_create"}, acted<OrganizerTools::createEvent>},
    {{u"calendar_open"}, inFront<acted<OrganizerTools::openCalendar>>},

    {{u"read_desktop"}, readDesktop},
    {{u"create_folder"}, createFolder},
    {{u"list_open_windows"}, [](const Use &use) { return use.host.listOpenWindows(); }},
    {{u"open_app"}, inFront<acted<openApp>>},
    {{u"open_path", u"open_url"}, inFront<openPath>},
    {{u"reveal_in_finder"}, inFront<acted<revealInFinder>>},
    {{u"open_terminal"}, inFront<openTerminal>},
    {{u"open_grok"}, inFront<acted<openGrok>>},
    {{u"open_agent"}, inFront<openAgent>},
    {{u"arrange_terminals"}, inFront<arrangeTerminals>},
    {{u"organize_sessions"}, [](const Use &use) { return use.host.organizeSessions(use.args.trimmedText(u"layout")); }},
    {{u"configure_open_voice"}, configureVoice},
    {{u"blender_list_objects", u"blender_create_object", u"blender_set_material", u"blender_eval_python"},
     blenderToolStub},

    {{u"set_timer"}, [](const Use &use) { return said(ScheduleTools::setTimer(use.args)); }},
    {{u"set_reminder"}, [](const Use &use) { return said(ScheduleTools::setReminder(use.args)); }},
    {{u"list_reminders"}, [](const Use &) { return said(ScheduleTools::list()); }},
    {{u"cancel_reminder"}, [](const Use &use) { return said(ScheduleTools::cancel(use.args)); }},

    {{u"mail_compose"}, inFront<acted<MailTools::compose>>},
    {{u"mail_list"}, acted<MailTools::list>},
    {{u"mail_open"}, inFront<acted<openMail>>},
    {{u"email_automation_list"}, [](const Use &) { return MailTools::emailAutomationList(); }},
    {{u"email_automation_upsert"}, [](const Use &use) { return MailTools::emailAutomationUpsert(use.args); }},
    {{u"email_automation_scan"}, [](const Use &) { return MailTools::emailAutomationScan(); }},
};

Answer ToolTable::run(const Use &use)
{
    for (const auto &row : table) {
        if (!use.tool.isEmpty() && Text::isAmong(use.tool, row.names))
            return row.run(use);
    }
    return use.host.sidecarTool(use.tool, use.args.values, std::nullopt);
}
