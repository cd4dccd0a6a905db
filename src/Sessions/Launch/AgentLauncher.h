#pragma once

#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentRoutingPolicy.h"
#include "Windows/MacAppLauncher.h"

namespace MacAppLauncher {

/// Opens an agent in a new terminal window, or Cursor. Without `preflightEnv` the live one is checked.
/// An `order` becomes an argument of the agent, and the result is Ok or Partial only if that was started.
/// Only for kinds of which `LiveAgentKinds::takesOrderAsArgument` holds: with others an order is refused.
/// A session can be resumed only from the `agentFolder` that has its files; empty is the usual one.
QCoro::Task<MacActionResult> openAgentCLI(LiveAgentKind kind, QString cwd = {}, SessionResumeMode resume = {},
                                          std::optional<AgentRoutingPolicy::PreflightEnvironment> preflightEnv = {},
                                          QString order = {}, QString agentFolder = {}, std::stop_token stop = {});

enum class NewWindow { No, Yes };
QCoro::Task<MacActionResult> openCursorWorkspace(QString path, NewWindow newWindow = NewWindow::No);

} // namespace MacAppLauncher
