#pragma once

#include "Sessions/AgentSession.h"

class Platform;

/// What agents ask before their first prompt, such as "trust this folder?". No transcript tells of it.
namespace OpeningDialogs {

/// For one of the `running` agents that has not been given a prompt yet. Looks at the disk.
bool mayShow(const AgentSession &card, const QList<AgentSession> &running, const Platform &platform);

} // namespace OpeningDialogs
