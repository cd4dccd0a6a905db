#pragma once

#include <QJsonObject>
#include <QSet>
#include <QString>

#include <optional>

/// What the gate knows about tools and their arguments. Names are in lower case.
namespace ToolApprovalPolicy {

/// What a turn has read by the time of a call: others' words may ask for changes.
enum class Read {
    Nothing,
    OthersText ///< a mail, a page, an event or a window
};
Read readBy(const QString &tool);

/// The tool whose rules hold for this call: "shell" is "bash", and "open_app" also opens addresses and files. Looks at
/// the disk.
QString actsAs(const QString &tool, const QJsonObject &args);
/// The file or folder that a workspace tool would act on now; empty for other tools. Looks at the disk.
QString placeOf(const QString &tool, const QJsonObject &args, const QString &workspace);

/// Whether it runs depends on posture and grant.
bool isGated(const QString &tool);
/// Only reads, or does something harmless.
bool isKnownUngated(const QString &tool);
bool changesEmailRules(const QString &tool);
/// Whether it is a command that does more than look.
bool runsTerminalCommand(const QString &tool, const QJsonObject &args);
/// Whether only a click counts, since a yes may be misheard: for a command in a terminal, and one like "rm -rf".
bool needsClick(const QString &tool, const QJsonObject &args);

/// Whether it needs no card where the user has plainly asked for it, as for a step in a window and most commands.
bool mayBeAskedFor(const QString &tool, const QJsonObject &args);

/// The refusal of a shell command that not even a yes lets through.
std::optional<QString> hardDeny(const QString &tool, const QJsonObject &args);

struct Circumstances
{
    QString workspace;
    QString said; ///< by the user himself
    Read read = Read::Nothing;
    bool isInspection = false; ///< the shell command is known to change nothing
    QSet<QString> written; ///< the files that brains have written
};

/// Why the automatic posture asks before this call of a gated tool; none if it does not. Looks at the disk, and asks git
/// unless the command is known to inspect only.
std::optional<QString> reasonToAskInAuto(const QString &tool, const QJsonObject &args, const Circumstances &now);

} // namespace ToolApprovalPolicy
