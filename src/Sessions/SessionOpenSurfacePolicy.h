#pragma once

#include "Sessions/Terminals/TerminalWindowLiveness.h"

/// The sessions that the user can still reach: by a process that runs, or a terminal window. Probes processes: not
/// for the main thread.
namespace SessionOpenSurfacePolicy {

bool hasOpenSurface(const AgentSession &card, const TerminalWindowLiveness::Evidence &evidence,
                    const Processes &processes);
QList<AgentSession> openSurfaces(QList<AgentSession> cards, const TerminalWindowLiveness::Evidence &evidence,
                                 const Processes &processes);

} // namespace SessionOpenSurfacePolicy
