#pragma once

#include "Platform/Cases.h"

#include <QObject>

/// What the assistant is doing, as the user sees it. QML writes `AgentStatuses.AgentStatus.Idle`.
namespace AgentStatuses {
Q_NAMESPACE

enum class AgentStatus { Idle, Listening, Thinking, Tooling, Speaking, Done, Error, Offline };
Q_ENUM_NS(AgentStatus)
CASES(AgentStatus, {Idle, u"idle"}, {Listening, u"listening"}, {Thinking, u"thinking"}, {Tooling, u"tooling"},
      {Speaking, u"speaking"}, {Done, u"done"}, {Error, u"error"}, {Offline, u"offline"})

} // namespace AgentStatuses

using AgentStatuses::AgentStatus;
