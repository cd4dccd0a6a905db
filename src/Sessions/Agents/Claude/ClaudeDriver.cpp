#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Claude/ClaudeProjects.h"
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

static QJsonValue liveEntry(const AgentSession &card)
{
    const QString folder = AgentPlaces::folderOf(LiveAgentKind::Claude, card.cliPidOrZero(), Platform::current());
    return Transcripts::readJson(folder + u"/sessions/%1.json"_s.arg(card.cliPidOrZero()));
}

/// An approval takes none: what is pasted there waits until the user has answered.
static int answersWanted(const AgentSession &card)
{
    if (liveEntry(card)["waitingFor"_L1] != "input needed"_L1)
        return 0;
    const int questions =
        ClaudeTranscriptQuestions::parse(Files::lastBytes(card.transcriptPathText(), 1 << 20)).openQuestions;
    return questions > 1 ? questions + 1 : 1;
}

static std::optional<QString> approval(const AgentSession &card)
{
    const QJsonValue entry = liveEntry(card);
    if (entry["waitingFor"_L1] != "permission prompt"_L1)
        return std::nullopt;
    return ClaudeProjects::requestIn(card.transcriptPathText(),
                                     QDateTime::fromMSecsSinceEpoch(entry["statusUpdatedAt"_L1].toInteger()));
}

/// Claude Code tells of its opening dialogs as of any other, and loses nothing while it starts.
static std::optional<QString> obstacle(const AgentReadinessPolicy::Sighting &sighting, const QDateTime &)
{
    if (AgentReadinessPolicy::showsDialog(sighting.card))
        return answersWanted(sighting.card) ? std::nullopt : std::optional(AgentReadinessPolicy::atDialog);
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

/// It puts back what it has not begun to answer. Its Up key finds an order also once that is cleared away.
static bool hasOrderBack(const AgentSession &card)
{
    constexpr qint64 endOfFile = 512 << 10;
    static const Expression message(uR"-(^(?!.*"isMeta":true).*"type":"(user|assistant)")-");
    const QString end = Files::tail(card.transcriptPathText(), endOfFile).value_or(QString());
    const QStringList messages = end.split(u'\n').filter(message);
    return !messages.isEmpty() && messages.constLast().contains(OrderReceipt::beginOfMark);
}

constinit const AgentDriver AgentDrivers::claude{
    .scanners = {ClaudeScanner::discoverClaudeSessions},
    .running = ClaudeScanner::findActiveClaudeSessions,
    .promptOn = promptOn,
    .mayShowOpeningDialog = mayShowOpeningDialog,
    .obstacle = obstacle,
    .answersWanted = answersWanted,
    .approval = approval,
    .hasOrderBack = hasOrderBack,
    .refusalIn = refusalIn,
};
