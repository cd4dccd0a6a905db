#pragma once

#include <QStringList>

#include <optional>

class GuardedGit;

/// Which git commands the brain may run: those that only inspect the repository that it stands in.
namespace HostGitArgv {

/// Why the words after "git" may not run; none if they may.
std::optional<QString> rejection(const QStringList &userArgs);

/// "git diff" also compares any two folders of the disk, and any two stored files without naming them; "git show" prints
/// any stored file. Asks git.
std::optional<QString> comparisonRejection(const QStringList &userArgs, const GuardedGit &git, const QString &top);

/// Git quotes its own files ("git status" during a rebase, say), and any of them may be a link to a secret. Asks git.
std::optional<QString> gitFolderRejection(const GuardedGit &git);

/// The words as git gets them: a patch then names its files in the one form that `GitPatchScreen` reads.
QStringList words(const QStringList &userArgs);

bool printsPatches(const QStringList &userArgs);

/// The top of the work tree, which the repository's settings may put anywhere. Empty if there is no work tree, none if
/// git does not say.
std::optional<QString> workTree(const GuardedGit &git);

} // namespace HostGitArgv
