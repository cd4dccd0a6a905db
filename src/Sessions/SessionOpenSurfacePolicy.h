#pragma once

#include "Sessions/AgentSession.h"

#include <functional>

class Processes;

/// The sessions that the user can still reach: by a process that runs, or a terminal window.
namespace SessionOpenSurfacePolicy {

using HasTerminalWindow = std::function<bool(const AgentSession &)>;

bool hasOpenSurface(const AgentSession &card, const HasTerminalWindow &hasWindow, const Processes &processes);
QList<AgentSession> openSurfaces(QList<AgentSession> cards, const HasTerminalWindow &hasWindow,
                                 const Processes &processes);

} // namespace SessionOpenSurfacePolicy
