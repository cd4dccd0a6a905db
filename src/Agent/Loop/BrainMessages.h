#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

/// The messages of a conversation.
namespace BrainMessages {

/// The prompt, what was said before, and the question with the time. Services keep what they have read, up to the first
/// word that is new: whatever changes from one question to the next belongs into the question.
QList<BrainMessage> opening(const QString &prompt, const QList<BrainMessage> &prior, BrainMessage question);
BrainMessage toolResult(const QString &callID, const QString &content);

} // namespace BrainMessages
