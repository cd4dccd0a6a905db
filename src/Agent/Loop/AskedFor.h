#pragma once

#include "Agent/Loop/TurnScope.h"
#include "Voice/Brains/BrainMessage.h"

#include <QCoroTask>

namespace RivuderoToolLoop {

/// Whether the brain finds that the user has asked for these steps. For this it gets his words and nothing that a tool has
/// read: a page or a mail may ask for anything.
[[nodiscard]] QCoro::Task<bool> isAskedFor(QList<BrainToolCall> steps, QList<BrainMessage> conversation, QString said,
                                           TurnScope scope);

} // namespace RivuderoToolLoop
