#pragma once

#include "Sessions/AgentSession.h"

/// What follows from the fields of a card.
namespace CardDetails {

/// Where it works in its project: "packages/api". Empty for the project's own folder.
QString subfolder(const AgentSession &card);
QString lastPrompt(const AgentSession &card);
/// Our own note on an order, whose agent has a card itself, or on a run that is over.
bool isNoteOfOurs(const AgentSession &card);

/// For a line of a conversation: the same at each reading, made from what marks it in its transcript.
QUuid lastingId(const QString &mark);
bool hasLastingId(const SessionChatMessage &message);

} // namespace CardDetails
