#pragma once

#include "Settings/CodingAgent.h"

#include <QCoroTask>

#include <optional>

/// Some agents run at once what the settings of their folder say. The program asks the user before it starts one in a
/// stranger's folder.
namespace AskBeforeStarting {

/// What the card says. None if the agent itself asks whether to trust the folder, or if any has worked there.
QCoro::Task<std::optional<QString>> warningOf(LiveAgentKind kind, QString folder);

} // namespace AskBeforeStarting
