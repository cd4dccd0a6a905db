#pragma once

#include "Language/TurnAnswer.h"
#include "Voice/Brains/ChatCompletionsClient.h"

namespace RivuderoToolLoop {

/// What the brain wrote, and below it what the user must know: that it is cut off, say, or was given without seeing their
/// picture. Empty if it wrote nothing.
TurnAnswer withNotes(const ChatCompletionsClient::Response &response, const ChatCompletionsClient::Brain &brain);

} // namespace RivuderoToolLoop
