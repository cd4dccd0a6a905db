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
/// Even if the questions are off. A grant covers it.
bool asksAlways(const QString &tool);
struct Circumstances
{
    QString workspace;
    QString said; ///< by the user himself
    Read read = Read::Nothing;
    bool hasWritten = false; ///< the same turn, before this call
    QSet<QString> written; ///< the files that brains have written
};

/// Why the automatic posture asks before this call of a gated tool; none if it does not. Looks at the disk.
std::optional<QString> reasonToAskInAuto(const QString &tool, const QJsonObject &args, const Circumstances &now);

} // namespace ToolApprovalPolicy
