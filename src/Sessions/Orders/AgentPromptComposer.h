#pragma once

#include "Sessions/AgentSession.h"

/// Turns a request into a work order for a coding agent; a request that is a work order already stays as it is.
namespace AgentPromptComposer {

/// Empty for an empty request.
QString forLiveAgent(const QString &rawMessage, const AgentSession &session);
QString forSidecarAgent(const QString &rawMessage, const std::optional<AgentSession> &session);

} // namespace AgentPromptComposer
