#pragma once

#include "Sessions/LiveAgentKind.h"

/// One of a coding agent's own commands, such as "/compact", which it understands only as a line of its own.
namespace AgentCommand {

/// With one argument at most: "/login returns 500" tells of a page.
bool isOne(const QString &order);
/// OpenCode takes the likeliest for a name that it doesn't know, as "/undo" for "/vim", unless something follows it.
bool mayRunAnother(LiveAgentKind kind, const QString &command);

} // namespace AgentCommand
