#include "Agent/Tools/ToolTable.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Platform/KeyFocus.h"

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

/// An editor that shows the file may ask about the change in a dialog, which takes the keys. The user may save the file
/// before he pauses.
static Action writtenInPause(Use use)
{
    co_await KeyFocus::shared().pauseInTyping(use.stop);
    if (use.stop.stop_requested())
        co_return MacActionResult::failed(use.tool, u"stopped"_s);
    const auto file = co_await Background::ResultOf([args = use.args.values, workspace = use.workspace, stop = use.stop,
                                                     old = use.target.file.value_or(FileStamp())] {
        return HostWorkspaceTools::aimToWrite(args, workspace, stop, old);
    });
    co_return file ? co_await workspaceTool(use) : file.error();
}

static Action writeFile(const Use &use)
{
    return writtenInPause(use);
}

static Aim judged(QString command, QString folder)
{
    const auto judged = co_await Background::ResultOf([=] { return HostCommand::judge(command, folder); });
    if (!judged)
        co_return OrderResult{MacActionResult::failed(u"bash"_s, judged.error())};
    co_return CallTarget{.place = judged->folder,
                         .effect = judged->needsYes ? CallTarget::Anything : CallTarget::Harmless,
                         .needsClick = judged->needsClick,
                         .command = *judged};
}

static Aim judge(const Use &use)
{
    return judged(use.args.text(u"command"), use.args.text(u"cwd"));
}

static Action bash(const Use &use)
{
    if (!use.target.command)
        return failed(u"bash"_s, u"command required"_s);
    return inBackground(
        [command = *use.target.command, stop = use.stop] { return HostWorkspaceTools::run(command, stop); });
}

static Aim writable(QJsonObject args, QString workspace, std::stop_token stop, std::optional<FileStamp> agreed)
{
    const auto file =
        co_await Background::ResultOf([=] { return HostWorkspaceTools::aimToWrite(args, workspace, stop, agreed); });
    if (!file)
        co_return OrderResult{file.error()};
    co_return CallTarget{.file = *file};
}

static Aim mayWrite(const Use &use)
{
    return writable(use.args.values, use.workspace, use.stop, use.approved ? use.approved->target.file : std::nullopt);
}

static Action readDesktop(const Use &use)
{
    const QString path = use.args.text(u"path");
    return use.host.desktopOverview(path.isEmpty() ? std::nullopt : std::optional(path));
}

static Action createFolder(const Use &use)
{
    const auto name = use.args.trimmedText(u"name");
    return name ? use.host.createFolder(*name) : failed(u"create_folder"_s, u"create_folder needs name."_s);
}

Rows ToolTable::workspaceRows()
{
    static constexpr Row rows[] = {
        {u"list_dir", workspaceTool},
        {u"read_file", workspaceTool},
        {u"write_file", writeFile, Row::Untouched, mayWrite},
        {u"grep", workspaceTool},
        {u"desktop_overview", workspaceTool},
        {u"bash", bash, Row::Untouched, judge},
        {u"read_desktop", readDesktop},
        {u"create_folder", createFolder},
    };
    return rows;
}
