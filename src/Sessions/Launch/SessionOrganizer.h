#pragma once

#include "Sessions/AgentSession.h"
#include "Windows/Tiling/TerminalArrangeReport.h"

#include <QCoroTask>

namespace SessionOrganizer {

/// Tiles the windows of the sessions.
[[nodiscard]] QCoro::Task<TerminalArrangeReport> organize(std::optional<QString> layout, std::optional<QString> scope,
                                                          QList<AgentSession> sessions);

} // namespace SessionOrganizer
