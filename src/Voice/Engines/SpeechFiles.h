#pragma once

#include <QStringList>

/// What the engines ask of the disk. Not for the main thread.
namespace SpeechFiles {

bool isProgram(const QString &path);
/// Smaller files are placeholders, or the beginning of a download.
bool isUsableModel(const QString &path);
/// The first path that passes; empty if none does.
QString first(const QStringList &paths, bool (*passes)(const QString &));

/// Where a script that comes with the program may lie, the best place first.
QStringList resourceCandidates(const QString &name);

/// A new name in the program's temporary folder, which is made if need be.
QString temporaryPath(const QString &prefix, const QString &suffix = {});

} // namespace SpeechFiles
