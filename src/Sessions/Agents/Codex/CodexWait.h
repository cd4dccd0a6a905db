#pragma once

#include "Sessions/Agents/Codex/CodexCall.h"
#include "Sessions/Discovery/CLI/CLIAgentProcess.h"

namespace CodexWait {

/// What the Codex in `cwd` asks the user because of a call that has no output yet; none if that call is at work.
std::optional<QString> question(const CodexCall &call, const QString &cwd, const QList<CLIAgentProcess> &agents,
                                const ScanContext &scan);

} // namespace CodexWait
