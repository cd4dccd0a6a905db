#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

/// Codex takes messages for a conversation that is open in a terminal through a queue. That needs neither the window
/// nor a Return, so an open menu, a draft or an approval stays as it is.
namespace CodexQueue {

/// `NotSent` if this Codex can't or won't, or does not show the session's conversation. Blocks.
TerminalDelivery::Outcome add(const AgentSession &session, const QString &message);

/// Whether a message with this mark still waits there. Blocks.
bool holds(const AgentSession &session, const QString &mark);

} // namespace CodexQueue
