#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "Voice/Brains/BrainMessage.h"
#include "Voice/Talk/VoiceThreadPolicy.h"

#include <functional>

/// What a brain is told of the chat so far, the oldest message first.
namespace ChatHistoryPolicy {

using LoadImages = std::function<QList<BrainImage>(const QStringList &paths)>;

/// Without the running turn's own lines. What did not come from this machine is quoted and fenced. Of the pictures,
/// only the last ones go along: "it" may be on them.
QList<BrainMessage> orchestratorChatHistoryForLLM(QList<OrchestratorChatMessage> chat, const QString &excludingUserText,
                                                  const LoadImages &load);

/// The pictures that the user has sent with that question.
QStringList imagePathsOf(const QList<OrchestratorChatMessage> &chat, const QString &question);

/// The history behind what the closed talk thread has left.
QList<BrainMessage> priorMessagesForTurn(QList<BrainMessage> history,
                                         const std::optional<VoiceThreadPolicy::Handoff> &handoff);

} // namespace ChatHistoryPolicy
