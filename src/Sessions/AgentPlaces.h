#pragma once

#include "Settings/CodingAgent.h"

class Platform;
class Processes;

/// Where running agents keep their files. The shell in which one was started may name other places than ours.
namespace AgentPlaces {

/// The variables of that process that name such places; none where they can't be read.
std::optional<QProcessEnvironment> environmentOf(int pid, const Processes &processes);

/// Like `CodingAgents::folder`, for one that runs.
QString folderOf(LiveAgentKind kind, int pid, const Platform &platform);

} // namespace AgentPlaces
