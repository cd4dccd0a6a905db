#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace SessionVoiceControl {

struct Focused
{
    bool isShown = false; ///< its very window and tab, or its thread, are seen in front
    QString line; ///< how far it went, for the list of activities
    QString tabTitle; ///< see `TerminalFront`
    WindowId window = 0; ///< likewise
    bool isUsersTabShown = false; ///< likewise
};

/// Brings the window and tab of a session to the front.
[[nodiscard]] QCoro::Task<Focused> focusOnScreen(AgentSession session,
                                                 Terminals::Reach reach = Terminals::Reach::Anywhere);

} // namespace SessionVoiceControl
