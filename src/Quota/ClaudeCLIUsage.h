#pragma once

#include <QString>

namespace ClaudeCLIUsage {

/// Whether this is the folder in which Claude Code is asked for its usage. It records those runs as sessions.
bool isProbeWorkspace(const QString &path, const QString &home);

} // namespace ClaudeCLIUsage
