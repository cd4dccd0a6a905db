#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace SessionOrganizer {

/// Tiles the windows of the sessions, and answers with what came of it. The first line sums that up.
[[nodiscard]] QCoro::Task<QString> organize(std::optional<QString> layout, std::optional<QString> scope,
                                            QList<AgentSession> sessions);

} // namespace SessionOrganizer
