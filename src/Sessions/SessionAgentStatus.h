/*
 * Names the states of an agent and tells which count as busy.
 */
#pragma once

#include <QString>

#include <optional>

// The values index the word table, so both must keep the same order.
enum class SessionAgentStatus { Idle, Processing, Running };

namespace SessionAgentStatuses {

/// "idle", "processing" or "running".
QString rawValue(SessionAgentStatus status);
std::optional<SessionAgentStatus> fromRawValue(QStringView word);

constexpr bool isBusy(SessionAgentStatus status)
{
    return status != SessionAgentStatus::Idle;
}

} // namespace SessionAgentStatuses
