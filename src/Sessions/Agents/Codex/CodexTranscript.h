/*
 * Reads a session file of Codex into the common transcript form.
 */
#pragma once

#include "Sessions/Discovery/CLI/CLITranscript.h"

namespace CodexTranscript {

CLITranscript read(const QString &path);

} // namespace CodexTranscript
