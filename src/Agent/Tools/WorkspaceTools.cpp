#include "Agent/Tools/ToolTable.h"
#include "Desktop/Workspace/DesktopVisibility.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Safety/SidecarPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace ToolTable;

template<typename Work>
static Action inBackground(Work work)
{
    co_return co_await Background::ResultOf(work);
}

static Action workspaceTool(const Use &use)
{
    return inBackground([tool = use.tool, args = use.args.values, workspace = use.workspace, stop = use.stop] {
        return HostWorkspaceTools::execute(tool, args, workspace, stop);
    });
}

static Action runCommand(QString command, QString cwd, QString workspace, std::stop_token stop)
{
    const auto run = SidecarPolicy::needsShell(command) ? HostWorkspaceTools::shell : HostWorkspaceTools::bash;
    MacActionResult result = co_await Background::ResultOf([=] { return run(command, cwd, workspace, stop); });
    if (result.status != MacActionResult::Status::Ok)
        co_return result;
    static const Expression steers(uR"(\b(?:wmctrl|xdotool|playerctl|pactl)\b)"), windows(u"wmctrl|xdotool");
    result.isChange |= command.contains(steers);
    if (command.contains(windows)) { // a key or a closed window may have made a program ask something
        co_await Platform::current().clock->sleep(500ms);
        result.detail += u'\n' + co_await Background::ResultOf(DesktopVisibility::listOpenWindows);
    }
    co_return result;
}

static Action bash(const Use &use)
{
    return runCommand(use.args.text(u"command"), use.args.text(u"cwd").trimmed(), use.workspace, use.stop);
}

static Action readDesktop(const Use &use)
{
    const QString path = use.args.text(u"path");
    return use.host.desktopOverview(path.isEmpty() ? std::nullopt : std::optional(path));
}

static Action createFolder(const Use &use)
{
    const auto name = use.args.trimmedText(u"name");
    return name ? use.host.createFolder(*name, use.args.trimmedText(u"parent"))
                : failed(u"create_folder"_s, u"create_folder needs name."_s);
}

Rows ToolTable::workspaceRows()
{
    static constexpr Row rows[] = {
        {u"list_dir", workspaceTool},   {u"read_file", workspaceTool},        {u"write_file", workspaceTool},
        {u"grep", workspaceTool},       {u"desktop_overview", workspaceTool}, {u"bash", bash},
        {u"read_desktop", readDesktop}, {u"create_folder", createFolder},
    };
    return rows;
}
