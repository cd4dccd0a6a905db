/*
 * Finds the folders that are open in Cursor windows. Paths come from Cursor's `storage.json` and
 * from the command lines of extension hosts, whose names are turned into paths mainly through the
 * projects folder. Only if both give nothing while a window is on the screen is the most recently
 * changed usable entry of `workspaceStorage` taken. `cursorMainPID` comes first, since the PID it
 * finds helps to recognize such a window.
 */
#include "Sessions/Agents/Cursor/CursorWorkspaces.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Text.h"
#include "Sessions/Agents/Cursor/CursorProjects.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Projects/ProjectFolders.h"

#include <QJsonArray>
#include <QUrl>

using namespace Qt::StringLiterals;

static constexpr auto extensionHost = "extension-host"_L1;

static QString userFolder(const ScanContext &scan)
{
    // If the first folder does not exist, the macOS one is returned without a check, so the result
    // may not exist either.
    const QString folder = scan.toolFolder(u"XDG_CONFIG_HOME"_s, u"/.config"_s, scan.environment) + "/Cursor/User"_L1;
    return FileStamp::of(folder) ? folder : scan.home + "/Library/Application Support/Cursor/User"_L1;
}

static QStringList openCursorExtensionHostNames(const ScanContext &scan)
{
    QStringList names;
    for (const int pid : scan.candidatePids()) {
        const QString path = scan.executablePath(pid);
        if (!Text::containsAny(path, {u"cursor", u"electron"}))
            continue;
        ++scan.counters.argScan;
        const QString name = CursorWorkspaces::extensionHostName(path, scan.cachedProcessArgs(pid));
        if (!name.isEmpty() && !names.contains(name))
            names << name;
    }
    return names;
}

static QStringList openCursorFoldersFromStorage(const QString &storagePath)
{
    const QJsonValue storage = Transcripts::readJson(storagePath);
    QStringList urls;
    const auto collect = [&urls](const QJsonArray &objects, QLatin1StringView key) {
        for (const QJsonValue &object : objects) {
            if (object[key].isString())
                urls << object[key].toString();
        }
    };
    collect({storage["windowsState"_L1]["lastActiveWindow"_L1]}, "folder"_L1);
    collect(storage["windowsState"_L1]["openedWindows"_L1].toArray(), "folder"_L1);
    if (urls.isEmpty())
        collect(storage["backupWorkspaces"_L1]["folders"_L1].toArray(), "folderUri"_L1);

    QStringList paths;
    for (const QString &url : std::as_const(urls)) {
        // URLs with another scheme than `file` are left out, as they give no local path.
        if (const auto path = CursorWorkspaces::fileURLToPath(url))
            paths << *path;
    }
    return paths;
}

static std::optional<QString> mostRecentCursorWorkspaceStorageFolder(const QString &storageFolder)
{
    QList<StampedFile> entries = StampedFile::list(storageFolder);
    // Newest first, so the loop can stop at the first entry whose `workspace.json` names a local
    // folder.
    std::ranges::sort(entries, std::greater(), [](const auto &entry) { return entry.stamp.modifiedNanoseconds; });
    for (const StampedFile &entry : std::as_const(entries)) {
        if (entry.name() == "empty-window"_L1)
            continue;
        const QJsonValue workspace = Transcripts::readJson(entry.path + "/workspace.json"_L1);
        if (auto path = CursorWorkspaces::fileURLToPath(workspace["folder"_L1].toString()))
            return path;
    }
    return std::nullopt;
}

static bool cursorHasOnScreenWindow(const Windows &windows, int mainPid)
{
    constexpr qreal largestPalette = 280;
    return std::ranges::any_of(windows.onScreen(), [mainPid](const DesktopWindow &window) {
        // The shorter side decides: a window of 900 × 250 is taken for a palette, one of 1200 ×
        // 800 is not.
        return (window.ownerPid == mainPid || window.ownerName.contains("cursor"_L1, Qt::CaseInsensitive))
            && window.layer == 0 && std::min(window.size.width(), window.size.height()) > largestPalette;
    });
}

std::optional<int> CursorWorkspaces::cursorMainPID(const ScanContext &scan)
{
    // Listing the applications goes through all processes again.
    const auto mayBeCursor = [&](int pid) { return scan.executablePath(pid).contains("cursor"_L1); };
    if (std::ranges::none_of(scan.candidatePids(), mayBeCursor))
        return std::nullopt;
    const auto cursor = scan.applications.firstRunning(LiveAgentKinds::desktopBundleIds(LiveAgentKind::Cursor).first());
    return cursor ? std::optional(cursor->pid) : std::nullopt;
}

QStringList CursorWorkspaces::discoverOpenCursorWorkspacePaths(const ScanContext &scan, int mainPid)
{
    const QString user = userFolder(scan);
    QStringList paths =
        scan.caches.cursorOpenFolders.get(user + "/globalStorage/storage.json"_L1, openCursorFoldersFromStorage);
    for (const QString &name : openCursorExtensionHostNames(scan)) {
        if (const auto path = resolveCursorWorkspaceHint(scan, name))
            paths << *path;
    }
    if (paths.isEmpty() && cursorHasOnScreenWindow(scan.windows, mainPid)) {
        if (const auto path = mostRecentCursorWorkspaceStorageFolder(user + "/workspaceStorage"_L1))
            paths << *path;
    }
    // Storage and extension hosts can name the same folder, and sorting makes the order
    // independent of which source came first.
    paths.removeDuplicates();
    paths.sort();
    return paths;
}

QString CursorWorkspaces::extensionHostName(const QString &path, const QStringList &arguments)
{
    const QString line = path + u' ' + arguments.join(u' ');
    if (!line.contains("cursor"_L1, Qt::CaseInsensitive))
        return {};
    const auto marker =
        std::ranges::find_if(arguments, [](const QString &each) { return each.contains(extensionHost); });
    // Without a marker, or with one at the very end, the index is out of range and `value` gives
    // an empty string, so the pattern below decides.
    QString next = arguments.value(marker - arguments.begin() + 1);
    if (!next.isEmpty() && !next.startsWith(u'[') && next != "Window"_L1 && !next.startsWith("Agents"_L1))
        return next;

    // "Cursor Helper: extension-host my-app [1-2]"
    static const Expression pattern(uR"((?i)extension-host\s+([A-Za-z0-9._-]+(?:\s+[A-Za-z0-9._-]+)?))");
    // For the title above this gives `my-app`, because the pattern stops at the bracket; without a
    // match the name is empty.
    const QString name = pattern->match(line).captured(1);
    return name.contains("Agents"_L1, Qt::CaseInsensitive) ? QString() : name;
}

std::optional<QString> CursorWorkspaces::resolveCursorWorkspaceHint(const ScanContext &scan, const QString &hint)
{
    QString name = hint.trimmed();
    if (name.isEmpty())
        return std::nullopt;
    if (name.startsWith(u'/') && FileStamp::of(name))
        return name;
    // The hint `web` matches an entry `home-me-web` by the end of its name, or the path
    // `/home/me/Web` by its last component. The first match in the order of the list wins.
    for (const StampedFile &entry : StampedFile::list(CursorProjects::root(scan.home))) {
        auto path = CursorProjects::workspaceOf(scan, entry.name());
        if (path
            && (entry.name().endsWith(name, Qt::CaseInsensitive) || path->endsWith(u'/' + name, Qt::CaseInsensitive)))
            return path;
    }
    return ProjectFolders::projectNamed(name, scan.home);
}

std::optional<QString> CursorWorkspaces::fileURLToPath(const QString &url)
{
    if (!url.startsWith("file://"_L1))
        return std::nullopt;
    QString path = QUrl(url).path(); // forgives spaces and stray "%"
    if (path.startsWith("//"_L1))
        path.remove(0, 1);
    // The size check keeps the root folder `/` from becoming empty.
    if (path.size() > 1 && path.endsWith(u'/'))
        path.chop(1);
    return path.startsWith(u'/') ? std::optional(path) : std::nullopt;
}
