#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "Voice/Talk/VoiceThreadPolicy.h"

#include <QJsonArray>

/// What a brain is told of the chat so far, as messages in the shape of chat completions, the oldest first.
namespace ChatHistoryPolicy {

/// Without the running turn's own lines. What did not come from this machine is quoted and fenced.
QJsonArray orchestratorChatHistoryForLLM(QList<OrchestratorChatMessage> chat, const QString &excludingUserText);

/// The history behind what the closed talk thread has left.
QJsonArray priorMessagesForTurn(QJsonArray history, const std::optional<VoiceThreadPolicy::Handoff> &handoff);

} // namespace ChatHistoryPolicy
