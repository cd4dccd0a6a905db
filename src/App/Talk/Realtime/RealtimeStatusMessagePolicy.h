#pragma once

#include "Island/AgentStatus.h"
#include "Platform/Text.h"

/// Which of the realtime session's lines are shown, and which are kept.
namespace RealtimeStatusMessagePolicy {

inline bool ignoresMicTelemetry(const QString &message, AgentStatus status)
{
    return Text::startsWithAny(message, {u"Mic uplink", u"Mic armed"})
        && (status == AgentStatus::Thinking || status == AgentStatus::Speaking);
}

inline bool recordsFailure(const QString &message)
{
    return message.startsWith(u"Realtime:") || Text::containsAny(message.toLower(), {u"failed", u"timeout", u"denied"});
}

} // namespace RealtimeStatusMessagePolicy
