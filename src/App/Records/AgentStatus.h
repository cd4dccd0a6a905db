#pragma once

#include <QObject>

#include <optional>

/// What the assistant is seen to do. QML names one `AgentStatuses.AgentStatus.Idle`.
namespace AgentStatuses {
Q_NAMESPACE

enum class AgentStatus { Idle, Listening, Thinking, Tooling, Speaking, Done, Error, Offline };
Q_ENUM_NS(AgentStatus)

QString rawValue(AgentStatus status);
std::optional<AgentStatus> fromRawValue(QStringView word);

} // namespace AgentStatuses

using AgentStatuses::AgentStatus;
