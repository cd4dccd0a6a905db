#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

/// The language model of the operating system. Linux has none, so it is never available.
namespace AppleFoundationLLMClient {

struct AvailabilityInfo
{
    bool available;
    QString message;
    QString reason;
};

AvailabilityInfo availability();
[[nodiscard]] QCoro::Task<ChatCompletionsClient::ChatResult> chat(ChatCompletionsClient::Request request);

} // namespace AppleFoundationLLMClient
