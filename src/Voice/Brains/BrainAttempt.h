#pragma once

#include "Voice/Brains/BrainFailurePolicy.h"

/// One request to a brain, and its stream to the end.
namespace BrainAttempt {

using Outcome = Result<ChatCompletionsClient::Response, BrainFailure>;

/// Once a piece of the answer has been handed out, every failure is a lasting one.
[[nodiscard]] QCoro::Task<Outcome> run(BrainConfig brain, ChatCompletionsClient::Request request, std::stop_token stop);

} // namespace BrainAttempt
