#pragma once

#include "Sessions/AgentSession.h"

class Platform;

/// What Codex asks before its first prompt, such as "trust this folder?". No transcript tells of it.
namespace CodexDialogs {

/// Whether one of the `running` agents, which has not been given a prompt yet, may show such a question.
bool mayShow(const AgentSession &card, const QList<AgentSession> &running, const Platform &platform);

} // namespace CodexDialogs
