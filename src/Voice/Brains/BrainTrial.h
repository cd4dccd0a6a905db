#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

/// A small question, which shows what no credential does: a wrong key, an unknown model, an empty account.
namespace BrainTrial {

/// Empty if the brain answers.
[[nodiscard]] QCoro::Task<QString> problemOf(ChatCompletionsClient::Brain brain, std::stop_token stop);

} // namespace BrainTrial
