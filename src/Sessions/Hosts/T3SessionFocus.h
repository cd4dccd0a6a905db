#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace T3SessionFocus {

/// Opens T3 Code and selects the card's thread. The line begins "OK:" only if its page is seen to show that thread.
QCoro::Task<QString> focus(AgentSession session);

} // namespace T3SessionFocus
