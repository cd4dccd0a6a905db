#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

/// The messages of a conversation.
namespace BrainMessages {

/// The prompt, the last `kept` of the prior messages, and the question.
QList<BrainMessage> opening(const QString &prompt, const QList<BrainMessage> &prior, qsizetype kept,
                            const BrainMessage &question);
BrainMessage toolResult(const QString &callID, const QString &content);

} // namespace BrainMessages
