#include "Agent/Tools/ToolTable.h"
#include "Browser/Harness/BrowserHarnessPolicy.h"
#include "Browser/Harness/BrowserHarnessService.h"
#include "Desktop/Connectors/ConnectorToolPolicy.h"
#include "Desktop/Harness/DesktopHarnessService.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using namespace ToolTable;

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

static Aim mayUseBrowser(const Use & /*use*/)
{
    if (BrowserHarnessService::isUnlocked())
        return aimed(CallTarget());
    return aimed(OrderResult{{.status = MacActionResult::Status::Blocked,
                              .action = u"browser_task"_s,
                              .detail = BrowserHarnessPolicy::lockedDetail.toString(),
                              .recovery = BrowserHarnessPolicy::lockedRecovery.toString()}});
}

/// Always fails, and tells what is missing: nothing here speaks with Blender yet.
static Action blender(const Use &use)
{
    if (!BrillhavenSettings::connectorBlenderMCP())
        return failed(use.tool,
                      u"Blender MCP is off. Enable it in Settings → Advanced → Connectors, then opt in this tool."_s);
    const auto tool = ConnectorToolPolicy::tool(use.tool);
    if (tool && !(ConnectorToolPolicy::isConnectorOn(tool->connectorId) && ConnectorToolPolicy::isEnabled(*tool)))
        return failed(use.tool,
                      u"tool is installed but not enabled. Settings → Advanced → Connectors → enable it by name."_s);
    const QString command = BrillhavenSettings::connectorBlenderMCPCommand().trimmed();
    if (command.isEmpty())
        return failed(use.tool, u"set the Blender MCP command in Settings → Advanced → Connectors."_s);
    return failed(use.tool, u"no live Blender MCP client in Brillhaven yet. Command stored: %1"_s.arg(command));
}

static Action configureVoice(const Use &use)
{
    const ToolArguments &args = use.args;
    return ended(use.host.configureZuveZurez(args.optionalText(u"tts_profile"), args.optionalText(u"tts_endpoint"),
                                             args.optionalText(u"voice_backend"), args.optionalText(u"voice_ref")));
}

Rows ToolTable::connectorRows()
{
    static constexpr Row rows[] = {
        {u"browser_task", browserTask, Row::Untouched, mayUseBrowser},
        {u"desktop_task", desktopTask},
        {u"blender_list_objects", blender},
        {u"blender_create_object", blender},
        {u"blender_set_material", blender},
        {u"blender_eval_python", blender},
        {u"configure_open_voice", configureVoice},
    };
    return rows;
}
