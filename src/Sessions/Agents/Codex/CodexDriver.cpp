#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Codex/CodexDialogs.h"
#include "Sessions/Agents/Codex/CodexPrompt.h"
#include "Sessions/Agents/Codex/CodexSessions.h"
#include "Sessions/Agents/Codex/CodexTranscript.h"

using namespace Qt::StringLiterals;

/// Codex's files do not tell of every dialog, nor always whose it is.
static std::optional<QString> obstacle(const AgentReadinessPolicy::Sighting &sighting, const QDateTime &now)
{
    return sighting.tabTitle.contains("Action Required"_L1) ? AgentReadinessPolicy::atDialog
                                                            : AgentReadinessPolicy::usualObstacle(sighting, now);
}

constinit const AgentDriver AgentDrivers::codex{
    .cardsOf = CodexSessions::cardsOf,
    .files = CodexSessions::files,
    .read = CodexTranscript::read,
    .promptOn = CodexPrompt::on,
    .mayShowOpeningDialog = CodexDialogs::mayShow,
    .obstacle = obstacle,
    .returnApproves = true, // but no dialog opens within a second of a paste
};
