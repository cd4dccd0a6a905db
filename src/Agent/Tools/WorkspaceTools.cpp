#include "Agent/Tools/ToolTable.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Safety/SidecarPolicy.h"

using namespace Qt::StringLiterals;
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

static Action bash(const Use &use)
{
    return inBackground([args = use.args, workspace = use.workspace, stop = use.stop] {
        const QString command = args.text(u"command");
        const auto run = SidecarPolicy::needsShell(command) ? HostWorkspaceTools::shell : HostWorkspaceTools::bash;
        return run(command, args.text(u"cwd").trimmed(), workspace, stop);
    });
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
