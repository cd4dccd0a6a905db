#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace T3SessionFocus {

struct Outcome
{
    bool isSelected = false; ///< its page was seen to show the thread
    QString line;
    WindowId window = 0; ///< on its way to the front
};

/// Opens T3 Code and selects the card's thread. With `Reach::Screen`, it also leaves the user's pointer alone.
QCoro::Task<Outcome> focus(AgentSession session, Terminals::Reach reach);

} // namespace T3SessionFocus
