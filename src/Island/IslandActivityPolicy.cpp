/*
 * Chooses the orb's state and words its help text. Voice input comes before the agent's status,
 * and the status before `isWorking`, which counts only when the agent is idle, done or offline.
 */
#include "Island/IslandActivityPolicy.h"

using namespace Qt::StringLiterals;

ThinkingOrbState IslandActivityPolicy::activeThinkingOrb(const Activity &activity)
{
    if (activity.voiceInputActive)
        return ThinkingOrbState::Listening;
    switch (activity.status) {
    case AgentStatus::Listening: return ThinkingOrbState::Listening;
    case AgentStatus::Thinking: return ThinkingOrbState::Working;
    case AgentStatus::Tooling: return ThinkingOrbState::Searching;
    case AgentStatus::Speaking: return ThinkingOrbState::Breathing;
    // Returns here, so that an error shows no orb even while `isWorking` is set.
    case AgentStatus::Error: return ThinkingOrbState::None;
    case AgentStatus::Idle:
    case AgentStatus::Done:
    case AgentStatus::Offline: break;
    }
    return activity.isWorking ? ThinkingOrbState::Working : ThinkingOrbState::None;
}

QString IslandActivityPolicy::orbHelp(ThinkingOrbState state, qsizetype agentCount)
{
    // Without an orb the number of agents is left out too.
    if (state == ThinkingOrbState::None)
        return u"Activity"_s;
    const QString label = ThinkingOrbStates::label(state);
    if (agentCount == 0)
        return label;
    return QString::number(agentCount) + (agentCount == 1 ? u" agent · "_s : u" agents · "_s) + label;
}
