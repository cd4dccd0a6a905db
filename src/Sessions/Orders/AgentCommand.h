#pragma once

#include "Sessions/LiveAgentKind.h"

/// One of a coding agent's own commands, such as "/compact", which it understands only as a line of its own.
namespace AgentCommand {

/// Whether the order is such a command, with one argument at most: "/login returns 500" tells of a page.
bool isOne(const QString &order);
/// Some agents run the likeliest command for a name that they don't know, as "/undo" for "/vim", unless an argument
/// follows.
bool mayRunAnother(LiveAgentKind kind, const QString &command);

} // namespace AgentCommand
