#pragma once

#include "Agent/Loop/TurnScope.h"
#include "Language/TurnAnswer.h"

#include <QCoroTask>

// Answers about the window beneath the companion, from the evidence in the message alone: no tools, no earlier chat.
namespace RivuderoToolLoop {

[[nodiscard]] QCoro::Task<TurnAnswer> browserUnderlayReply(QString userMessage, TurnScope scope);
[[nodiscard]] QCoro::Task<TurnAnswer> sessionUnderlayReply(QString userMessage, TurnScope scope);

} // namespace RivuderoToolLoop
