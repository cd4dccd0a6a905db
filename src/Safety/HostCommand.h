#pragma once

#include "Platform/Result.h"

#include <QProcessEnvironment>
#include <QStringList>

#include <optional>

/// A command of the brain's, judged once: what only looks is a program with its arguments, and runs at once. All else is for
/// the user's shell, after his yes.
struct HostCommand
{
    QString line; ///< as it was written
    QString folder;
    bool needsYes = true;
    bool needsClick = false; ///< a yes may be misheard, and this deletes for good

    // Of a look. Without a program, the user's shell runs the line.
    QString executable = {};
    QStringList arguments = {};
    QProcessEnvironment environment = {}; ///< all that the program gets
    std::optional<QString> patchRoot = {}; ///< where the names of its patches begin, see `GitPatchScreen`

    /// Fails with the reason why not even a yes lets it run. Looks at the disk, and asks git: not for the main thread.
    static Result<HostCommand, QString> judge(const QString &command, const QString &folder);
    /// Whether the line is one program with its arguments, and nothing that a shell would add to it.
    static bool isPlain(const QString &line);
    static QProcessEnvironment minimalEnvironment();
    /// Git's settings have the passwords of its servers in their addresses.
    QString withoutPasswords(QString output) const;
};
