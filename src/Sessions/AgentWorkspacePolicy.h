#pragma once

#include "Sessions/AgentSession.h"

/// The folders in which agents work, and what a request wants done about them.
namespace AgentWorkspacePolicy {

/// No project: no folder at all, the home folder, one above it, or one like "Downloads" in it.
bool isWeakWorkspace(const QString &path, const QString &home);

bool looksLikeWorkspaceSwitchRequest(const QString &text);
/// "Open this folder in Claude", with no work to be done there.
bool looksLikeOpenFolderInAgentOnly(const QString &text);

/// The project folder that the texts name: by its path, by a session's project, or by its name in a usual place.
/// This and the next wait for the disk, though not for long where a volume hangs: not for the main thread.
std::optional<QString> resolveWorkspacePathBlocking(const QStringList &texts, QList<AgentSession> sessions,
                                                    const QString &home);
std::optional<QString> firstExistingDirectory(const QString &text, const QString &home);
/// Where projects usually lie, and notes. Blocks.
QStringList foldersInUsualPlaces(const QString &home);
/// "codex in ~/code/my app": the whole rest of the text is the path, with its blanks and quotes. Blocks.
std::optional<QString> directoryAtEnd(const QString &text, const QString &home);

/// The folder of the session that a task names, else of the one that was active last.
std::optional<QString> inferCwd(const QString &task, QList<AgentSession> sessions);

} // namespace AgentWorkspacePolicy
