#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace SessionVoiceControl {

struct Focused
{
    bool isShown = false; ///< the session's own window and tab, or its thread, is in front
    QString line; ///< what came of it, for the list of activities
    QString tabTitle; ///< see `TerminalFront`
    WindowId window = 0; ///< see `TerminalFront`
    bool isUsersTabShown = false; ///< see `TerminalFront`
    bool isInFront = false; ///< its window, whatever tab that shows
};

/// Brings the window and tab of a session to the front.
[[nodiscard]] QCoro::Task<Focused> focusOnScreen(AgentSession session,
                                                 Terminals::Reach reach = Terminals::Reach::Anywhere);

} // namespace SessionVoiceControl
