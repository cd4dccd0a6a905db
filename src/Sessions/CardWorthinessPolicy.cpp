/*
 * Decides by a chain of rules which session cards are shown. The first rule that applies settles
 * it, so their order matters: a card with a conversation is kept before its weak project name or
 * temporary folder could count against it.
 */
#include "Sessions/CardWorthinessPolicy.h"

#include "Quota/Claude/ClaudeCLIUsage.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Projects/ProjectNames.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

static bool namesAgentFolder(const QString &projectName)
{
    const QString name = projectName.trimmed().toLower();
    return name.contains(u" · .") || CodingAgents::folderNames().contains(name);
}

bool CardWorthinessPolicy::isIslandCardWorthy(const AgentSession &card, const QString &home)
{
    // Comes before the rules that keep cards, so a probe is dropped even if it has a transcript.
    if (card.source == "claude"_L1 && ClaudeCLIUsage::isProbeWorkspace(card.cwd, home))
        return false;
    if (card.isPersonaCard() || card.isHostAppCard())
        return true;
    if (card.isSubagent())
        return !ProjectFolders::isAgentConfigCwd(card.cwd, home);
    if (!card.recentMessages.isEmpty() || !card.transcriptPathText().trimmed().isEmpty())
        return true;
    if (ProjectFolders::isAgentConfigCwd(card.cwd, home))
        return false;
    if (card.source == "codex"_L1 && ProjectFolders::isAnonymousTemporaryWorkspace(card.cwd, home))
        return false;
    if (ProjectNames::isWeakProjectName(card.projectName, home) || namesAgentFolder(card.projectName))
        return false;
    // A generic home folder counts against a card just when it has a process id; without one it
    // passes.
    return !card.cliPid || !ProjectFolders::isGenericHomeCwd(card.cwd, home);
}

QList<AgentSession> CardWorthinessPolicy::filterIslandWorthy(QList<AgentSession> cards, const QString &home)
{
    cards.removeIf([&](const AgentSession &card) { return !isIslandCardWorthy(card, home); });
    return cards;
}
