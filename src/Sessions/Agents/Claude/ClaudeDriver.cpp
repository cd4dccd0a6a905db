#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Claude/ClaudeScanner.h"
#include "Sessions/Agents/Claude/ClaudeTranscriptQuestions.h"
#include "Sessions/Discovery/CLI/CLIAgentSessions.h"
#include "Sessions/Discovery/Transcripts.h"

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

/// An approval takes none, of several questions only the first, and one with several choices is not sent by Return.
static bool takesAnswer(const AgentSession &card)
{
    const QString folder = AgentPlaces::folderOf(LiveAgentKind::Claude, card.cliPidOrZero(), Platform::current());
    const QJsonValue entry = Transcripts::readJson(folder + u"/sessions/%1.json"_s.arg(card.cliPidOrZero()));
    return entry["waitingFor"_L1] == "input needed"_L1
        && ClaudeTranscriptQuestions::parse(Files::lastBytes(card.transcriptPathText(), 1 << 20)).takesAnswer;
}

/// Claude Code tells of its opening dialogs as of any other, and loses nothing while it starts.
static std::optional<QString> obstacle(const AgentReadinessPolicy::Sighting &sighting, const QDateTime &)
{
    if (AgentReadinessPolicy::showsDialog(sighting.card))
        return takesAnswer(sighting.card) ? std::nullopt : std::optional(AgentReadinessPolicy::atDialog);
    if (AgentReadinessPolicy::hasWorked(sighting) || !sighting.mayShowOpeningDialog)
        return std::nullopt;
    return u"it may show a question, which Return would answer; give it its next prompt by hand"_s;
}

/// "Not logged in · Please run /login"
static std::optional<QString> refusalIn(const QString &written)
{
    static const Expression refusal(uR"-("text":"([^"]*Please run /login))-");
    return written.contains("\"assistant\""_L1) ? std::optional(refusal->match(written).captured(1)) : std::nullopt;
}

constinit const AgentDriver AgentDrivers::claude{
    .scanners = {ClaudeScanner::discoverClaudeSessions},
    .running = ClaudeScanner::findActiveClaudeSessions,
    .promptOn = promptOn,
    .mayShowOpeningDialog = mayShowOpeningDialog,
    .obstacle = obstacle,
    .putsDraftAside = true,
    .refusalIn = refusalIn,
};
