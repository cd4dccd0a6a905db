#pragma once

#include "Sessions/AgentSession.h"

/// The folders in which agents work.
namespace AgentWorkspacePolicy {

/// No project: no folder at all, the home folder, one above it, or one like "Downloads" in it.
bool isWeakWorkspace(const QString &path, const QString &home);

/// Named by its path. This and the next wait for the disk, though not for long where a volume hangs: not for the main thread.
std::optional<QString> firstExistingDirectory(const QString &text, const QString &home);
/// Where projects usually lie, and notes. Blocks.
QStringList foldersInUsualPlaces(const QString &home);
/// "codex in ~/code/my app": the whole rest of the text is the path, with its blanks and quotes. Blocks.
std::optional<QString> directoryAtEnd(const QString &text, const QString &home);

/// The folder of the session that a task names, else of the one that was active last.
std::optional<QString> inferCwd(const QString &task, QList<AgentSession> sessions);

} // namespace AgentWorkspacePolicy
