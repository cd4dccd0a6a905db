#include "Platform/Facilities/Terminals.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Claude/ClaudeScanner.h"
#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

using namespace Qt::StringLiterals;

static std::optional<AgentPrompt> promptOn(const TerminalScreen &screen)
{
    AgentPrompt prompt = AgentPrompt::betweenRules(screen, u"❯");
    prompt.canPutAside = prompt.text && !prompt.isEmpty()
        && std::ranges::none_of(screen.rows, [](const QString &row) { return row.contains("draft stashed"_L1); });
    return prompt;
}

/// Whether Claude Code does not list the session yet.
static bool mayShowOpeningDialog(const AgentSession &card, const QList<AgentSession> &, const Platform &)
{
    return card.id.endsWith(u':' + CLIAgentSessions::processKey(card.cliPidOrZero()));
}

/// Claude Code tells of its opening dialogs as of any other, and loses nothing while it starts.
static std::optional<QString> obstacle(const AgentReadinessPolicy::Sighting &sighting, const QDateTime &)
{
    if (AgentReadinessPolicy::showsDialog(sighting.card))
        return AgentReadinessPolicy::atDialog;
    if (AgentReadinessPolicy::hasWorked(sighting) || !sighting.mayShowOpeningDialog)
        return std::nullopt;
    return u"it may show a question, which Return would answer; give it its next prompt by hand"_s;
}

constinit const AgentDriver AgentDrivers::claude{
    .scanners = {ClaudeScanner::discoverClaudeSessions},
    .running = ClaudeScanner::findActiveClaudeSessions,
    .promptOn = promptOn,
    .mayShowOpeningDialog = mayShowOpeningDialog,
    .obstacle = obstacle,
};
