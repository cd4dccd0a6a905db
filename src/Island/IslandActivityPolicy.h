#pragma once

#include "Island/AgentStatus.h"
#include "Island/Orb/ThinkingOrbState.h"

/// What the island's orb shows and says.
namespace IslandActivityPolicy {

struct Activity
{
    AgentStatus status = AgentStatus::Idle;
    bool voiceInputActive = false;
    bool isWorking = false; ///< a chat turn or a coding session is at work
};

ThinkingOrbState activeThinkingOrb(const Activity &activity);
/// "3 agents · Agent working"
QString orbHelp(ThinkingOrbState state, qsizetype agentCount);

} // namespace IslandActivityPolicy
