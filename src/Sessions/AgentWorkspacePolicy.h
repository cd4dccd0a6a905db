#pragma once

#include "Sessions/AgentSession.h"

/// The folders in which agents work.
namespace AgentWorkspacePolicy {

/// Whether a path is no project's: empty, the home folder, one above it, or one like "Downloads" in it.
bool isWeakWorkspace(const QString &path, const QString &home);

/// The folder whose path, or that of a file in it, stands in a text. Waits for the disk, though not for long where a
/// volume hangs.
std::optional<QString> firstExistingDirectory(const QString &text, const QString &home);
/// The project of that name in which an agent works, or has worked last. "Lantern web" is "lantern-web". Waits for the
/// disk.
std::optional<QString> projectOfAgent(const QString &name, const QList<AgentSession> &cards, const QString &home);
/// The folder of that name where projects and notes usually lie, or one folder deeper, as in "Documents/GitHub". Waits for
/// the disk.
std::optional<QString> folderInUsualPlaces(const QString &name, const QString &home);
/// "codex in ~/code/my app": the whole rest of the text is the path, with its blanks and quotes. Waits for the disk.
std::optional<QString> directoryAtEnd(const QString &text, const QString &home);

/// The folder of the session that a task names, else of the one that was active last.
std::optional<QString> inferCwd(const QString &task, QList<AgentSession> sessions);

} // namespace AgentWorkspacePolicy
