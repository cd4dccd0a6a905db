#pragma once

#include "Language/TurnAnswer.h"
#include "Voice/Brains/ChatCompletionsClient.h"

// What the user hears from a brain that isn't set up or has failed: what went wrong, and where to mend it.
namespace RivuderoToolLoop {

/// With the beginning of `sessions`, which can be told without a brain.
TurnAnswer unconfiguredBrainReply(const ChatCompletionsClient::Brain &brain, const QString &sessions);
/// The line of a reply that is streamed.
QString unconfiguredBrainLine(const ChatCompletionsClient::Brain &brain);
/// `purpose` is such as "to plan from your sessions".
QString brainOfflineHint(const ChatCompletionsClient::Brain &brain, const QString &purpose);
TurnAnswer brainErrorReply(const ChatCompletionsClient::ClientError &error, const ChatCompletionsClient::Brain &brain);

} // namespace RivuderoToolLoop
