#pragma once

#include "Platform/Storage/FileStamp.h"

class ScanContext;

/// The folder "projects" of Cursor, whose entries are named after the paths of workspaces.
namespace CursorProjects {

QString root(const QString &home);
QString entryName(const QString &workspace);
QString transcriptsFolder(const QString &workspace, const QString &home);

/// The way back from an entry's name, by what is on the disk.
std::optional<QString> decodeCursorProjectPath(const QString &name, const QString &home);
/// `decodeCursorProjectPath`, remembered from scan to scan.
std::optional<QString> workspaceOf(const ScanContext &scan, const QString &name);

/// Looks only at conversations that are stored as folders.
std::optional<StampedFile> findMostRecentCursorTranscript(const ScanContext &scan, const QString &workspace,
                                                          const std::optional<QDateTime> &after = {});

} // namespace CursorProjects
