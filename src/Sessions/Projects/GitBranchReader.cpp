/*
 * Finds the checked-out branch by climbing from a folder to the nearest ".git" and reading the
 * HEAD file behind it. A ".git" folder is used directly; a ".git" file, as linked work trees and
 * submodules have, is first followed through its "gitdir:" line. The same pointer, cut before
 * "/worktrees/", leads from a work tree back to its repository. Unreadable files become empty
 * strings, which match no pattern and so end as "no answer".
 */
#include "Sessions/Projects/GitBranchReader.h"

#include "Platform/Expression.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Safety/OutsideText.h"

using namespace Qt::StringLiterals;
using GitBranchReader::Head;

static QString lineIn(const QString &path)
{
    const auto read = [path] { return Files::tail(path, 8192).value_or(QString()).trimmed(); };
    return RemoteFolders::look(path, read).value_or(QString());
}

static std::optional<Head> headInfo(const QString &gitDir, bool isWorktree)
{
    // The possessive ?+ never gives the prefix back, so "ref: refs/heads/" with nothing after it
    // fails instead of yielding a branch called "refs/heads/".
    static const Expression reference(uR"((?s)^ref: (?:refs/heads/)?+(.+))"); // "ref: refs/heads/main"
    static const Expression commit(uR"(^([0-9A-Fa-f]{7})[0-9A-Fa-f]*$)"); // "3884859c…", while the head is detached
    const QString head = lineIn(gitDir + "/HEAD"_L1);
    const QString branch =
        OutsideText::oneLine((head.startsWith("ref: "_L1) ? reference : commit)->match(head).captured(1));
    return branch.isEmpty() ? std::nullopt : std::optional(Head{branch, isWorktree});
}

static std::optional<QString> parseGitdirPointer(const QString &pointer, const QString &folder, const QString &home)
{
    const QString target = pointer.startsWith("gitdir:"_L1) ? pointer.sliced(7).trimmed() : QString();
    if (target.isEmpty())
        return {};
    // A relative target counts from the folder that holds the ".git" file, not from the process's
    // current folder.
    return Paths::standardized(target.startsWith(u'/') ? target : folder + u'/' + target, home);
}

std::optional<Head> GitBranchReader::read(const QString &cwd, const QString &home)
{
    QString folder = Paths::standardized(cwd, home);
    for (int visited = 0; visited < 12 && !folder.isEmpty(); ++visited) {
        const QString entry = folder + "/.git"_L1;
        const auto git = FileStamp::of(entry);
        if (git && git->isFolder)
            return headInfo(entry, false);
        if (git) {
            // A ".git" file ends the climb even if its pointer is unusable. A submodule's pointer
            // goes to ".git/modules/", so its head isn't marked as a work tree.
            const auto target = parseGitdirPointer(lineIn(entry), folder, home);
            return target ? headInfo(*target, target->contains("/.git/worktrees/"_L1)) : std::nullopt;
        }
        if (folder == "/"_L1)
            break;
        folder = Paths::parent(folder);
    }
    return {};
}

QString GitBranchReader::repositoryOfWorktree(const QString &folder, const QString &home)
{
    const QString entry = folder + "/.git"_L1;
    const auto git = FileStamp::of(entry);
    const auto target =
        git && !git->isFolder ? parseGitdirPointer(lineIn(entry), folder, home) : std::optional<QString>();
    // The last match counts, as the repository itself may lie below a folder called "worktrees".
    // "/home/wren/shop/.git/worktrees/x7" is cut to "/home/wren/shop/.git", whose parent is the
    // answer.
    const qsizetype end = target ? target->lastIndexOf("/worktrees/"_L1) : -1;
    if (end < 0)
        return {};
    // "shop/.git", or "shop/.bare" or "shop.git" of a bare repository.
    const QString gitDir = target->first(end);
    if (Paths::lastComponent(gitDir).startsWith(u'.'))
        return Paths::parent(gitDir);
    return gitDir.endsWith(".git"_L1) ? gitDir.chopped(4) : gitDir;
}
