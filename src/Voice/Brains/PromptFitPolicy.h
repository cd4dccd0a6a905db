#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

struct BrainTraits;

/// Makes a question one that its brain takes.
namespace PromptFitPolicy {

/// An estimate that rather says too many.
int tokens(QStringView text);
int tokens(const ChatCompletionsClient::Request &request);

/// Without pictures and tools that the brain does not take, which it is told, and short enough for its window: the
/// oldest turns go first. None if the rest is still too long.
std::optional<ChatCompletionsClient::Request> fitted(ChatCompletionsClient::Request request, const BrainTraits &brain);

/// Whether all of the user's own words and of the tools' results is still there.
bool isWhole(const ChatCompletionsClient::Request &fitted);

} // namespace PromptFitPolicy
