/*
 * Lists folders as text for the brain and creates new ones. overview joins the listings of the
 * Desktop and the home folder with the report on open windows, and listPath falls back to it when
 * no path is given. Both list folders through listDirectory, which leaves out secret entries and
 * caps the rest. createFolder checks the path in full before it changes anything on the disk, and
 * reports a folder that is already there as a success.
 */
#include "Desktop/Workspace/DesktopVisibility.h"

#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Safety/ForbiddenPlaces.h"
#include "Safety/HostWorkspacePaths.h"

#include <QCollator>
#include <QDir>

#include <filesystem>

using namespace Qt::StringLiterals;
using DesktopVisibility::Hidden;
using HostWorkspaceTools::realPath;

constexpr auto readDesktop = "read_desktop"_L1;
constexpr auto createFolderAction = "create_folder"_L1;

static QString desktopFolder()
{
    return HostWorkspaceTools::workspaceFolder({});
}

// 900 gives "900b", 3000 gives "3KB" and 1572864 gives "1.5MB". Kilobytes are rounded to whole
// ones, so a size just below a megabyte reads "1024KB".
static QString sizeText(qint64 bytes)
{
    constexpr qint64 kilobyte = 1024, megabyte = kilobyte * kilobyte;
    if (bytes >= megabyte)
        return QString::asprintf("%.1fMB", double(bytes) / megabyte);
    return bytes >= kilobyte ? QString::asprintf("%.0fKB", double(bytes) / kilobyte) : QString::number(bytes) + u'b';
}

static QStringList listDirectory(const QString &path, Hidden hidden, qsizetype maximum)
{
    const QDir folder(path);
    if (!folder.exists() || !folder.isReadable())
        return {u"  (cannot read %1)"_s.arg(path)};
    // QDir::System adds sockets, devices and broken links, which Qt leaves out otherwise. Sorting
    // waits until the secret entries are gone.
    QFileInfoList entries = folder.entryInfoList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot
                                                     | (hidden == Hidden::Included ? QDir::Hidden : QDir::Filter()),
                                                 QDir::Unsorted);
    const ForbiddenPlaces forbidden;
    const QString realFolder = realPath(path);
    QStringList secretNames;
    entries.removeIf([&](const QFileInfo &entry) {
        // A link is judged by its own path and by where it leads, so a harmless name doesn't hide
        // a secret target. For other entries the folder's real path, resolved once, plus the name
        // will do.
        const QString real = entry.isSymLink() ? realPath(entry.filePath())
                                               : Paths::standardized(realFolder + u'/' + entry.fileName(), {});
        const bool isSecret = forbidden.secretPathReason(entry.filePath()) || forbidden.secretPathReason(real);
        if (isSecret)
            secretNames << entry.fileName();
        return isSecret;
    });

    const QCollator collator;
    const qsizetype shown = std::min(maximum, entries.size());
    // Only the entries to be shown get sorted, folders first and then by name without regard to
    // case. Those behind them stay in no particular order and are merely counted.
    std::ranges::partial_sort(entries, entries.begin() + shown, [&collator](const QFileInfo &a, const QFileInfo &b) {
        return a.isDir() != b.isDir() ? a.isDir() : collator(a.fileName().toLower(), b.fileName().toLower());
    });

    const QString without =
        secretNames.isEmpty() ? QString() : "; left out, "_L1 + ForbiddenPlaces::mentioned(secretNames);
    // The count comes after the removal of secret entries, which the heading mentions separately.
    // With 100 entries and a maximum of 60 it says "100 items (showing 60)", and the last line
    // "+40 more". One arg() call fills in all the values, so a "%2" in a folder's name is not
    // taken for a place to fill.
    QStringList lines{u"  %1 — %2 items (showing %3%4):"_s.arg(path, QString::number(entries.size()),
                                                               QString::number(shown), without)};
    for (const QFileInfo &entry : entries.first(shown)) {
        lines << (entry.isDir() ? u"  📁 %1/"_s.arg(entry.fileName())
                                : u"  · %1  (%2)"_s.arg(entry.fileName(), sizeText(entry.size())));
    }
    if (entries.size() > shown)
        lines << u"  … +%1 more"_s.arg(entries.size() - shown);
    return lines;
}

QString DesktopVisibility::overview(Hidden hidden)
{
    QStringList lines{u"Desktop file listing (not a camera — real filesystem scan):"_s};
    lines << listDirectory(desktopFolder(), hidden, 60);
    lines << listDirectory(Platform::current().folders.home, hidden, 60); // where the folders of projects are
    lines << QString() << openWindowsReport(20, 6);
    return lines.join(u'\n');
}

MacActionResult DesktopVisibility::listPath(const QString &path, Hidden hidden)
{
    const auto listed = [](const QString &text) { return MacActionResult{.action = readDesktop, .detail = text}; };
    if (path.isEmpty())
        return listed(overview(hidden));
    // Asked before the disk is, so a refusal doesn't tell whether the path exists.
    if (const auto refusal = HostWorkspaceTools::deny(path))
        return MacActionResult::failed(readDesktop, *refusal);
    const QFileInfo entry(path);
    if (entry.isDir())
        return listed(u"Listing %1:\n%2"_s.arg(path, listDirectory(path, hidden, 80).join(u'\n')));
    // Of a file only the size is told; its content is not read.
    if (entry.exists())
        return listed(u"File: %1 (%2 bytes)"_s.arg(path, QString::number(entry.size())));
    return MacActionResult::failed(readDesktop, "Path not found: "_L1 + path);
}

/// Returns what went wrong.
static QString makeFolders(const QString &path)
{
    // Takes the failure that would otherwise be thrown. A folder that exists already is no
    // failure, so createFolder can pass a parent without checking whether it is there.
    std::error_code problem;
    std::filesystem::create_directories(QFile::encodeName(path).constData(), problem);
    return problem ? qt_error_string(problem.value()) : QString();
}

static MacActionResult notCreated(const QString &reason)
{
    return MacActionResult::failed(createFolderAction, reason);
}

MacActionResult DesktopVisibility::createFolder(const QString &path)
{
    const auto there = [&path](QLatin1StringView how) {
        return MacActionResult{.action = createFolderAction, .detail = how + path, .made = path};
    };
    // Needs a whole path other than the root. A null character would end the path early for the
    // file system, which would then make another folder than the one checked. ".." is refused only
    // as a whole part: "/a/../b" fails, "/a/..b" passes.
    if (!path.startsWith(u'/') || path.size() == 1 || path.contains(QChar::Null) || path.split(u'/').contains(".."_L1))
        return notCreated(u"invalid name %1."_s.arg(path));

    const QString parent = Paths::parent(path);
    // A parent that doesn't exist is fine here, as it is made below.
    if (const QFileInfo above(parent); above.exists() && !above.isDir())
        return notCreated("parent is not a directory: "_L1 + parent);
    if (const auto refusal = HostWorkspaceTools::refusalOfNewFolder(path))
        return notCreated(*refusal);
    // The parent is made on its own so that the message can tell which of the two steps failed.
    if (const QString problem = makeFolders(parent); !problem.isEmpty())
        return notCreated(u"cannot create parent %1: %2"_s.arg(parent, problem));
    // Asking twice for the same folder succeeds twice, and the result names it in `made` both
    // times.
    if (const QFileInfo old(path); old.exists())
        return old.isDir() ? there("already exists (directory): "_L1)
                           : notCreated("a file already exists at "_L1 + path);
    const QString problem = makeFolders(path);
    return problem.isEmpty() ? there("created: "_L1) : notCreated(problem);
}
