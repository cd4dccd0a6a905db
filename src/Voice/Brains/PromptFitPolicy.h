#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

struct BrainTraits;

/// Makes a question one that its brain takes.
namespace PromptFitPolicy {

/// An estimate, rather too high than too low.
int tokens(QStringView text);
int tokens(const ChatCompletionsClient::Request &request);

/// `request` without pictures and tools that the brain doesn't take (it is told so), and short enough for its window:
/// the oldest turns go first. None if the rest is still too long.
std::optional<ChatCompletionsClient::Request> fitted(ChatCompletionsClient::Request request, const BrainTraits &brain);

/// Whether nothing was cut from the user's own words and the tools' results.
bool isWhole(const ChatCompletionsClient::Request &fitted);

/// What is left of the tools' results from which something was cut.
QStringList cutResults(const ChatCompletionsClient::Request &fitted);

} // namespace PromptFitPolicy
