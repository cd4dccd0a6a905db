#pragma once

#include "Sessions/AgentSession.h"

/// What follows from the fields of a card.
namespace CardDetails {

/// Where it works in its project: "packages/api". Empty for the project's own folder.
QString subfolder(const AgentSession &card);
QString lastPrompt(const AgentSession &card);
/// Whether a card of the persona only notes an order to an agent, which has a card itself, or a run that is over.
bool isMereNote(const AgentSession &card);

/// An id for a line of a conversation, made from its `mark` in the transcript: each reading gives the same one.
QUuid lastingId(const QString &mark);
bool hasLastingId(const SessionChatMessage &message);

} // namespace CardDetails
