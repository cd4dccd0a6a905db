#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

namespace RivuderoToolLoop {

/// Stands below an answer that met the limit of tokens.
inline constexpr QStringView cutOffNote = u"The answer was cut off here at the length limit. Say “go on” for the rest.";

/// The answer, and below it what the user must know: that it is cut off, or was given without seeing their picture.
QString withNotes(const ChatCompletionsClient::Response &response, const ChatCompletionsClient::Brain &brain);

} // namespace RivuderoToolLoop
