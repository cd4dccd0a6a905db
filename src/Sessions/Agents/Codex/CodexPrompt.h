#pragma once

#include "Sessions/Orders/AgentPrompt.h"

struct SessionChatMessage;

namespace CodexPrompt {

std::optional<AgentPrompt> on(const TerminalScreen &screen);

/// Whether the screen shows the end of this conversation above the prompt.
bool isBelow(const QList<SessionChatMessage> &conversation, const TerminalScreen &screen);

} // namespace CodexPrompt
