#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace T3SessionFocus {

struct Outcome
{
    bool isSelected = false; ///< its page was seen to show the thread
    QString line;
};

/// Opens T3 Code and selects the card's thread.
QCoro::Task<Outcome> focus(AgentSession session);

} // namespace T3SessionFocus
