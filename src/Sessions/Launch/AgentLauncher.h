#pragma once

#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentRoutingPolicy.h"
#include "Windows/MacAppLauncher.h"

namespace MacAppLauncher {

/// In a new terminal window, or Cursor. Without `preflightEnv` the live one is checked.
/// An `order` becomes an argument of the agent, and its line begins "OK:" or "PARTIAL:" only if that was started.
/// Only for kinds of which `LiveAgentKinds::takesOrderAsArgument` holds: with others an order is refused.
QCoro::Task<QString> openAgentCLI(LiveAgentKind kind, QString cwd = {}, SessionResumeMode resume = {},
                                  std::optional<AgentRoutingPolicy::PreflightEnvironment> preflightEnv = {},
                                  QString order = {});

enum class NewWindow { No, Yes };
QCoro::Task<QString> openCursorWorkspace(QString path, NewWindow newWindow = NewWindow::No);

} // namespace MacAppLauncher
