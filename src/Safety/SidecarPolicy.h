#pragma once

#include "Language/TurnAnswer.h"
#include "Platform/Result.h"

#include <QProcessEnvironment>
#include <QStringList>

#include <optional>

/// Without a yes of the user, the brain gets no shell: only a few programs that inspect, each started with a list of
/// arguments.
namespace SidecarPolicy {

struct HostArgvCommand
{
    QString executable;
    QStringList arguments;
    QProcessEnvironment environment; ///< all that the program gets
    /// For a command that may print patches: the folder that their names begin at. See `GitPatchScreen`.
    std::optional<QString> patchRoot = {};
    bool isForUsersShell = false; ///< as it was written, in place of all this
};

struct HostArgvRefusal
{
    QString reason;
    bool isForSecret = false; ///< it names or leads to a place that stays closed to everybody
};

/// The command that may run, or the reason why it may not.
using HostArgvDecision = Result<HostArgvCommand, HostArgvRefusal>;

/// Looks at the disk, and with a folder also asks git: not for the main thread. Only with the folder that the command
/// will run in is the answer final.
HostArgvDecision parseHostArgv(const QString &command, const QString &cwd);
QProcessEnvironment minimalChildEnvironment();

/// Whether it is more than a look, judged by its words alone: then a shell runs it, once the user has said yes.
bool needsShell(const QString &command);
/// The refusal of a shell's line that names a file or folder which no brain may see. Looks at the disk.
std::optional<QString> secretNamedIn(const QString &command, const QString &cwd);

// Work that belongs in an agent's window: what the user is told, and why a tool leaves it.
TurnAnswer deepRunAnswer();
QString refuseDeepRun(const QString &taskPreview);
/// What the brain is told of a refusal. A secret place stays closed to coding agents too, so no agent is advised for
/// it.
QString refuseHeavyBash(const HostArgvRefusal &refusal);

} // namespace SidecarPolicy
