#pragma once

#include "Agent/Loop/TurnScope.h"
#include "Voice/Brains/ChatCompletionsClient.h"

namespace RivuderoToolLoop {

enum class Streaming { No, Yes };

/// Sets the limit of time. An empty answer is no failure here: every kind of reply has its own words for it.
[[nodiscard]] QCoro::Task<ChatCompletionsClient::ChatResult> ask(ChatCompletionsClient::Request request,
                                                                 Streaming streaming, TurnScope scope);

} // namespace RivuderoToolLoop
