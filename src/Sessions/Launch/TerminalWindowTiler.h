#pragma once

#include "Sessions/AgentSession.h"
#include "Windows/Tiling/TerminalArrangeReport.h"

#include <QCoroTask>

/// Lays the terminal windows side by side on the screen under the pointer, those of the sessions first.
namespace TerminalWindowTiler {

/// `layout` and `scope` are words of a brain, and may be empty.
struct Request
{
    QString layout;
    QString scope;
    QList<AgentSession> sessions;
    bool detachTabs = false; ///< tabs are detached in any case; this has the report say so also if there were none
};

/// A window counts as moved only if it was then found in its place.
[[nodiscard]] QCoro::Task<TerminalArrangeReport> arrangeReport(Request request);

} // namespace TerminalWindowTiler
