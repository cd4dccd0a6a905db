/*
 * Starts coding agents, either in a terminal with a shell command or, for Cursor, as a desktop
 * application with a folder. The terminal path goes through checks that each end with their own
 * failure before anything opens: the preflight, a stop request, the work order, the drive and the
 * folder. Then it joins shell fragments for the agent's files and its PATH with the command
 * itself. Work that may block, such as file checks and process starts, is handed to Background,
 * and results pass through finish() with the starting time in most cases.
 */
#include "Sessions/Launch/AgentLauncher.h"

#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Children/ShellWord.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Settings/BrainSettings.h"
#include "Windows/PathOpening.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

using AgentRoutingPolicy::PreflightEnvironment;
using MacAppLauncher::NewWindow;

constexpr auto agentAction = "open_agent"_L1;
constexpr auto cursorAction = "open_cursor"_L1;

/// Has the user's shell know the folder in which this program has found the agent. Its interpreter may lie there, too.
static QString pathOf(LiveAgentKind kind)
{
    const QString name = LiveAgentKinds::sessionSource(kind);
    const QString program = ChildProcess::find(name);
    if (program.isEmpty())
        return {};
    // The folder is added only if the shell does not find the agent by itself, so the user's own
    // choice wins. The closing semicolon lets the command follow directly.
    return u"command -v %1 >/dev/null || PATH=%2:$PATH; "_s.arg(name, ShellWord::quoted(Paths::parent(program)));
}

// Gives a fragment such as "export NAME=folder; ", or nothing if the folder is the usual one or
// the agent has no variable for it.
static QString withFilesIn(const QString &agentFolder, LiveAgentKind kind, const QString &home)
{
    const QString &variable = CodingAgents::of(kind).folderVariable;
    const bool isUsual = agentFolder.isEmpty() || agentFolder == CodingAgents::folder(kind, home);
    return isUsual || variable.isEmpty() ? QString()
                                         : u"export %1=%2; "_s.arg(variable, ShellWord::quoted(agentFolder));
}

/// What the user sees has opened, in place of a terminal with a long command.
static MacActionResult asOpened(MacActionResult terminal, LiveAgentKind kind, const QString &cwd, const QString &home)
{
    // A terminal that has not run keeps its own message, which says what went wrong.
    if (!MacAppLauncher::hasRun(terminal))
        return terminal;
    // The home folder is no project, so the sentence then names only the agent.
    const QString place =
        ProjectFolders::isGenericHomeCwd(cwd, home) ? QString() : " in "_L1 + Paths::lastComponent(cwd);
    terminal.detail = u"Opened %1%2."_s.arg(LiveAgentKinds::displayName(kind), place);
    if (terminal.status == MacActionResult::Status::Partial)
        terminal.detail += u" Its window may be behind another."_s;
    terminal.evidence.remove(u"command"_s);
    return terminal;
}

// Parameters come by value because the coroutine outlives the call's temporaries. An order has to
// be accepted by the kind of agent; blank text counts as no order.
QCoro::Task<MacActionResult> MacAppLauncher::openAgentCLI(LiveAgentKind kind, QString cwd, SessionResumeMode resume,
                                                          std::optional<PreflightEnvironment> preflightEnv,
                                                          QString order, QString agentFolder, std::stop_token stop)
{
    const Clock::Duration t0 = now();
    if (!preflightEnv)
        preflightEnv = PreflightEnvironment::live(false, {}, Cases::rawValue(BrillhavenSettings::llmProvider()));
    const auto checked =
        co_await Background::ResultOf([kind, env = *preflightEnv] { return AgentRoutingPolicy::preflight(kind, env); });
    if (!checked)
        co_return finish(AgentRoutingPolicy::failedResult(agentAction, checked.error()), t0);
    // The preflight may have taken a while, so a stop is honoured here, before any window opens.
    if (stop.stop_requested())
        co_return MacActionResult::failed(agentAction, u"Stopped."_s);

    order = order.trimmed();
    // Refused before anything starts, as the agent would otherwise open without its work. This
    // also covers a Cursor launch, which returns further down.
    if (!order.isEmpty() && !LiveAgentKinds::takesOrderAsArgument(kind)) {
        const QString detail = u"%1 cannot be started with a work order."_s.arg(LiveAgentKinds::displayName(kind));
        co_return finish(MacActionResult::failed(agentAction, detail), t0);
    }
    if (kind == LiveAgentKind::Cursor && cwd.trimmed().isEmpty())
        co_return co_await openApp(u"Cursor"_s);
    if (kind == LiveAgentKind::Cursor)
        co_return co_await openCursorWorkspace(cwd);

    const QString home = Platform::current().folders.home;
    const QString command = LiveAgentKinds::openCLICommand(kind, cwd, resume, home).value_or(QString());
    // The drive is asked first, and the folder is looked at only if it answers, since a file check
    // on a dead network drive can hang. An empty folder is accepted and means that none was
    // chosen.
    const auto [path, answers, isThere] =
        co_await Background::ResultOf([kind, folder = Paths::expandingTilde(cwd, home)] {
            const bool answers = RemoteFolders::answer(folder);
            return std::tuple(pathOf(kind), answers, answers && (folder.isEmpty() || QFileInfo(folder).isDir()));
        });
    // Has to come before the next test: a silent drive also leaves isThere false, and the message
    // would wrongly say that the folder is missing.
    if (!answers)
        co_return finish(MacActionResult::failed(agentAction, u"The drive of %1 does not answer."_s.arg(cwd)), t0);
    if (!isThere) {
        const QString reason = u"There is no folder “%1”."_s.arg(Paths::lastComponent(cwd));
        co_return finish(MacActionResult::failed(agentAction, reason, {}, {{u"path"_s, cwd}}), t0);
    }
    // Both fragments end in a semicolon, so they can be joined with each other and put in front of
    // the command in any combination.
    const QString preparation = withFilesIn(agentFolder, kind, home) + path;
    // Dereferenced without a test because kinds that take no order have been turned away above.
    const QString commandWithOrder =
        order.isEmpty() ? QString() : *LiveAgentKinds::openCLICommand(kind, cwd, resume, home, order);
    // With an order, the preparation is already part of the command; without one, it is passed
    // separately.
    auto opening = order.isEmpty() ? openTerminal(cwd, command, preparation, stop)
                                   : openTerminalWithOrder(cwd, command, preparation + commandWithOrder, stop);
    const MacActionResult terminal = co_await opening;
    co_return asOpened(terminal, kind, cwd, home);
}

// Returns the first place that holds an executable file, so the order is the preference: the
// application's own tool comes before whatever the search path yields. An empty search result is
// no file and is passed over.
static QString cursorCLIPath()
{
    const QStringList places{u"/Applications/Cursor.app/Contents/Resources/app/bin/cursor"_s,
                             Platform::current().folders.home + "/.local/bin/cursor"_L1,
                             u"/opt/homebrew/bin/cursor"_s,
                             u"/usr/local/bin/cursor"_s,
                             ChildProcess::find(u"cursor"_s),
                             u"/usr/share/cursor/bin/cursor"_s,
                             u"/opt/cursor/bin/cursor"_s};
    for (const QString &place : places) {
        if (const QFileInfo file(place); file.isFile() && file.isExecutable())
            return place;
    }
    return {};
}

// Tries the command line tool first and the application launcher second; the evidence records
// under "mode" which of them worked.
static MacActionResult openFolderInCursor(const QString &folder, NewWindow newWindow)
{
    MacActionResult result{
        .action = cursorAction, .detail = u"Opened %1 in Cursor."_s.arg(folder), .evidence = {{u"path"_s, folder}}};
    const bool isNew = newWindow == NewWindow::Yes;
    if (ChildProcess::startDetached(cursorCLIPath(), {isNew ? u"--new-window"_s : u"--reuse-window"_s, folder})) {
        result.evidence.insert(u"mode"_s, u"cursor-cli"_s);
        // Recorded only here, since the launcher below is not told which kind of window is wanted.
        result.evidence.insert(u"newWindow"_s, isNew ? u"true"_s : u"false"_s);
    } else if (Platform::current().applications->launchWith(
                   LiveAgentKinds::desktopBundleIds(LiveAgentKind::Cursor).first(), folder)) {
        result.evidence.insert(u"mode"_s, u"open-a"_s);
    } else {
        return MacActionResult::failed(cursorAction, u"Could not open %1 in Cursor."_s.arg(folder), {},
                                       result.evidence);
    }
    return result;
}

// Finds the folder for a path that may be inexact. The path is tried as it stands, then together
// with its last component, and if neither yields a project the expanded path itself is used,
// provided that it exists.
static MacActionResult openInCursor(const QString &path, NewWindow newWindow)
{
    const QString &home = Platform::current().folders.home;
    const QString expanded = MacAppLauncher::expandUserPath(path);
    const QString leaf = Paths::lastComponent(expanded);
    auto found = ProjectFolders::resolveExistingProjectPath(expanded, {}, home);
    if (!found)
        found = ProjectFolders::resolveExistingProjectPath(expanded, leaf, home);

    const QFileInfo chosen(found.value_or(expanded));
    if (!chosen.exists()) {
        const QString noMatch = found ? QString() : u" (also no match for leaf under Desktop/PROJECTS/…)"_s;
        return MacActionResult::failed(cursorAction, "Folder not found: "_L1 + expanded + noMatch, {},
                                       {{u"path"_s, expanded}, {u"leaf"_s, leaf}});
    }
    // A file stands for the folder that contains it: "/home/a/shop/main.cpp" opens "/home/a/shop".
    return openFolderInCursor(chosen.isDir() ? chosen.absoluteFilePath() : chosen.absolutePath(), newWindow);
}

QCoro::Task<MacActionResult> MacAppLauncher::openCursorWorkspace(QString path, NewWindow newWindow)
{
    const Clock::Duration t0 = now();
    // Resolving the path and starting Cursor both touch the disk, so they run as one background
    // step, and the time reported covers both.
    const MacActionResult result =
        co_await Background::ResultOf([path, newWindow] { return openInCursor(path, newWindow); });
    co_return finish(result, t0);
}
