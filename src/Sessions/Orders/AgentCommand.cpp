/*
 * Tells whether an order is a bare slash command, and whether an agent lacks that command in its
 * list of known ones.
 */
#include "Sessions/Orders/AgentCommand.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

bool AgentCommand::isOne(const QString &order)
{
    static const Expression command(uR"((?i)^/[a-z][\w:-]*(?: \S+)?$)");
    return order.contains(command);
}

bool AgentCommand::mayRunAnother(LiveAgentKind kind, const QString &command)
{
    const QString &known = CodingAgents::of(kind).knownCommands;
    // The search takes in a space on both sides, so the list must have one around each name. An
    // empty list gives false.
    return !known.isEmpty() && !command.contains(u' ') && !known.contains(u' ' + command + u' ');
}
