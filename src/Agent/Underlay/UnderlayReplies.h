#pragma once

#include "Agent/Loop/TurnScope.h"

#include <QCoroTask>

// Answers about the window beneath the companion, from the evidence in the message alone: no tools, no earlier chat.
namespace RivuderoToolLoop {

[[nodiscard]] QCoro::Task<QString> browserUnderlayReply(QString userMessage, TurnScope scope);
[[nodiscard]] QCoro::Task<QString> sessionUnderlayReply(QString userMessage, TurnScope scope);

} // namespace RivuderoToolLoop
