/*
 * Reads the text of Codex's prompt off a terminal's screen.
 */
#pragma once

#include "Sessions/Orders/AgentPrompt.h"

namespace CodexPrompt {

std::optional<AgentPrompt> on(const TerminalScreen &screen);

} // namespace CodexPrompt
