#pragma once

#include "Settings/CodingAgent.h"

class Platform;
class Processes;

/// Where running agents keep their files: the shell that started an agent may have named other places for them.
namespace AgentPlaces {

/// The variables of that process that name such places; none where they can't be read.
std::optional<QProcessEnvironment> environmentOf(int pid, const Processes &processes);

/// Like `CodingAgents::folder`, for an agent that runs.
QString folderOf(LiveAgentKind kind, int pid, const Platform &platform);

} // namespace AgentPlaces
