#pragma once

#include "Sessions/AgentSession.h"

class Platform;

/// What agents ask before their first prompt, such as "trust this folder?". No transcript tells of it.
namespace OpeningDialogs {

/// Whether one of the `running` agents, which has not been given a prompt yet, may show such a question. Looks at the
/// disk.
bool mayShow(const AgentSession &card, const QList<AgentSession> &running, const Platform &platform);

} // namespace OpeningDialogs
