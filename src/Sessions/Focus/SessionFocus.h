#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace SessionVoiceControl {

/// Brings the window and tab of a session to the front. The answer tells how far that went: see
/// `SessionResumePolicy::focusResultSuggestsMissingWindow`.
[[nodiscard]] QCoro::Task<QString> focusOnScreen(AgentSession session);

struct Focused
{
    QString line; ///< the answer of `focusOnScreen`
    QString tabTitle; ///< see `TerminalFront`
};
[[nodiscard]] QCoro::Task<Focused> focus(AgentSession session);

} // namespace SessionVoiceControl
