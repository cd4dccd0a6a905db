#pragma once

#include <QString>

/// The folders in which agents work.
namespace AgentWorkspacePolicy {

/// No project: no folder at all, the home folder, one above it, or one like "Downloads" in it.
bool isWeakWorkspace(const QString &path, const QString &home);

} // namespace AgentWorkspacePolicy
