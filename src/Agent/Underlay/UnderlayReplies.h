#pragma once

#include "Agent/Loop/TurnScope.h"

#include <QCoroTask>

// Answers about the window beneath the companion, from the evidence in the message alone: no tools, no earlier chat.
namespace RivuderoToolLoop {

/// An answer that the page does not bear out is replaced by a refusal.
[[nodiscard]] QCoro::Task<QString> browserUnderlayReply(QString userMessage, TurnScope scope);
[[nodiscard]] QCoro::Task<QString> sessionUnderlayReply(QString userMessage, TurnScope scope);

} // namespace RivuderoToolLoop
