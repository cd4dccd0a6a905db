#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

/// The messages of a conversation, in the shape of chat completions.
namespace BrainMessages {

/// The prompt, the last `kept` of the prior messages, and the question.
QJsonArray opening(const QString &prompt, const QJsonArray &prior, qsizetype kept, const QString &userText);
QJsonObject assistantToolCallMessage(const QString &content, const QList<ChatCompletionsClient::ToolCall> &calls);
QJsonObject toolResult(const QString &callID, const QString &content);

} // namespace BrainMessages
