#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

#include "Platform/Facilities/Terminals.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/CLI/CLITranscriptFinder.h"
#include "Sessions/Discovery/CLI/CodexWait.h"
#include "Sessions/Discovery/Opencode/OpencodeScanner.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/SessionProcessDeduplication.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Hosts/HostAppLabelPolicy.h"
#include "Sessions/Projects/ProjectNames.h"
#include "Sessions/SessionResumePolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Role = CLIAgentProcess::Role;

static AgentSession processCard(const CLIAgentProcess &process, const ScanContext &scan)
{
    const QString source = LiveAgentKinds::sessionSource(process.kind);
    AgentSession card{.id = source + u':' + SessionProcessDeduplication::processKey(process.pid),
                      .source = source,
                      .cwd = process.cwd,
                      .lastActivity = process.startedAt.value_or(AgentSession::distantPast()),
                      .cliPid = process.pid,
                      .subtitle = SessionProcessDeduplication::processSubtitlePrefix(process.kind)
                          + QString::number(process.pid)};
    scan.readBranch(card);

    const QString leaf = Paths::lastComponent(process.cwd);
    if (const auto teammate =
            HostAppLabelPolicy::teammateNameFromPrompt(scan.cachedProcessArgs(process.pid).join(u' '))) {
        card.projectName = *teammate;
        card.subtitle = u"You are %1, Crewhall."_s.arg(*teammate);
    } else if (ProjectNames::isWeakProjectName(leaf, scan.home)) {
        card.projectName = LiveAgentKinds::displayName(process.kind) + u" · "_s + leaf;
    } else {
        card.projectName = scan.displayProjectName(process.cwd);
    }
    return card;
}

static std::optional<QString> titleOf(const AgentSession &card, const CLITranscriptFinder::Found &found,
                                      const ScanContext &scan)
{
    if (card.source != "codex"_L1)
        return found.transcript.title;
    const QString title = CLITranscriptFinder::codexNames(SessionResumePolicy::agentFolder(card), scan)
                              .value(Transcripts::conversationId(found.file.path));
    return title.isEmpty() ? std::nullopt : std::optional(title);
}

static void addTranscript(AgentSession &card, const CLITranscriptFinder::Found &found, const ScanContext &scan)
{
    card.model = found.transcript.model;
    card.status = found.transcript.status;
    card.recentMessages = found.transcript.messages;
    card.lastActivity = std::max(card.lastActivity, found.file.stamp.mtime());
    card.transcriptPath = found.file.path;
    if (const auto title = titleOf(card, found, scan))
        card.subtitle = title;
    const QString folder = found.transcript.cwd;
    if (folder.startsWith(SessionResumePolicy::agentFolder(card) + "/worktrees/"_L1)) { // made and used by Codex
        const QString started = std::exchange(card.cwd, folder);
        scan.readBranch(card);
        card.cwd = started;
    }
}

/// Whether the last turn ended with its process, and the session was taken up again. The server of Codex keeps a turn,
/// and its dialog, while the terminal is closed.
static bool isCutOff(const CLITranscriptFinder::Found &found, const CLIAgentProcess &process,
                     const QList<CLIAgentProcess> &agents)
{
    return std::ranges::none_of(agents, [&](const CLIAgentProcess &agent) {
        const bool mayKeepTurn =
            agent.pid == process.pid || (agent.kind == process.kind && agent.kind == LiveAgentKind::Codex);
        return mayKeepTurn && agent.startedAt && agent.startedAt->addSecs(-1) <= found.file.stamp.mtime();
    });
}

/// Pi writes nothing down before the first answer of a conversation, but draws all the time while it works. Right after
/// a key, only a wary scan takes what is drawn for work.
static bool worksUnseen(const CLIAgentProcess &process, const QDateTime &lastWritten, const ScanContext &scan)
{
    constexpr auto pauseInDrawing = 9s;
    constexpr qint64 startUpSeconds = 10; // Pi draws by itself then
    if (process.kind != LiveAgentKind::Pi || process.role != Role::Session)
        return false;
    const QDateTime drawnAt = scan.terminals.drawnAt({process.pid});
    return drawnAt.isValid() && scan.age(drawnAt) < pauseInDrawing
        && !(process.startedAt && drawnAt < process.startedAt->addSecs(startUpSeconds))
        && (!lastWritten.isValid() || drawnAt > lastWritten)
        && (scan.isWary || drawnAt >= scan.terminals.untouchedSince({process.pid}));
}

static void markAsAsking(AgentSession &card, const QString &question, const QDateTime &since)
{
    card.status = SessionAgentStatus::Idle;
    card.recentMessages << SessionChatMessage{
        .id = Transcripts::idOfAsk(since), .text = question, .pendingBlockingTool = true};
}

/// The process's card takes the id of its session, and so is merged with the card that the database gives.
static void addOpencodeSession(AgentSession &card, const AgentSession &session, const ScanContext &scan)
{
    scan.caches.closedCLISessions.forget(card.id); // the agent was seen before its first prompt, and has not closed
    card.id = session.id;
    card.model = session.model;
    card.status = session.status;
    card.recentMessages = session.recentMessages;
    card.lastActivity = std::max(card.lastActivity, session.lastActivity);
    card.transcriptPath = session.transcriptPath;
    if (session.subtitle)
        card.subtitle = session.subtitle;
}

/// Marks Codexes that another one has started, by the processes' bare cards. Servers count among the ancestors: they
/// run the commands of a session.
static void markHelpers(QList<CLIAgentProcess> &processes, const QList<AgentSession> &cards, const ScanContext &scan)
{
    const auto parentOf = [&](int pid) { return scan.processes.status(pid).value_or(Processes::Status()).parent; };
    const QList<AgentSession> kept = SessionProcessDeduplication::deduplicated(cards, parentOf, scan.home);
    for (CLIAgentProcess &process : processes) {
        const bool isKept = std::ranges::find(kept, process.pid, &AgentSession::cliPidOrZero) != kept.end();
        if (!isKept && process.role == Role::Session)
            process.role = Role::Helper;
    }
}

static bool asks(const AgentSession &card)
{
    return !card.recentMessages.isEmpty() && card.recentMessages.constLast().pendingBlockingTool;
}

static void addQuestion(AgentSession &card, const CLITranscript &transcript, const QList<CLIAgentProcess> &working,
                        const ScanContext &scan)
{
    const auto &call = transcript.heldCall;
    if (const auto question = call ? CodexWait::question(*call, card.cwd, working, scan) : std::nullopt)
        markAsAsking(card, *question, call->at);
}

struct RunningCards
{
    QList<AgentSession> cards;
    QSet<QString> unclear; ///< transcripts that one of them may have
};

/// Without helpers and servers, or each would be remembered and come back as a closed session.
static RunningCards findRunning(const ScanContext &scan)
{
    QList<CLIAgentProcess> processes = CLIAgentProcess::all(scan);
    QList<AgentSession> bareCards;
    for (const CLIAgentProcess &process : std::as_const(processes))
        bareCards << processCard(process, scan);
    markHelpers(processes, bareCards, scan);

    const auto [transcripts, unclear] = CLITranscriptFinder::find(processes, scan);
    const OpencodeScanner::Conversations opencode = OpencodeScanner::conversationsOf(processes, scan);
    for (qsizetype i = 0; i < processes.size(); ++i) {
        const QString folder = transcripts.value(processes[i].pid).folder;
        if (folder.isEmpty() || folder == processes[i].cwd)
            continue;
        processes[i].cwd = folder;
        bareCards[i] = processCard(processes[i], scan);
    }
    QList<CLIAgentProcess> working = processes; // those that are or may be at work
    working.removeIf([&](const CLIAgentProcess &process) {
        const auto found = transcripts.constFind(process.pid);
        return found != transcripts.cend() && found->transcript.status == SessionAgentStatus::Idle;
    });
    QList<AgentSession> cards;
    for (const CLIAgentProcess &process : std::as_const(processes)) {
        AgentSession card = bareCards.takeFirst();
        if (const auto found = transcripts.constFind(process.pid); found != transcripts.cend()) {
            addTranscript(card, *found, scan);
            if (isCutOff(*found, process, processes)) {
                card.status = SessionAgentStatus::Idle;
                Transcripts::withdrawQuestions(card);
            } else {
                addQuestion(card, found->transcript, working, scan);
            }
        } else if (opencode.byPid.contains(process.pid)) {
            addOpencodeSession(card, opencode.byPid.value(process.pid), scan);
        } else if (process.role != Role::Session) {
            continue;
        }
        const QDateTime lastWritten = transcripts.value(process.pid).file.stamp.mtime();
        if (!card.isBusy() && worksUnseen(process, lastWritten, scan))
            card.status = SessionAgentStatus::Processing;
        cards << card;
    }
    // Where one of several agents may ask a question, the user is told of it too, and none of them gets an order.
    QSet<QString> unclearTranscripts;
    for (const auto &[pid, found] : unclear.asKeyValueRange()) {
        unclearTranscripts << found.file.path;
        AgentSession card = processCard(*std::ranges::find(processes, pid, &CLIAgentProcess::pid), scan);
        card.id = card.source + u':' + Transcripts::conversationId(found.file.path);
        addTranscript(card, found, scan);
        addQuestion(card, found.transcript, working, scan);
        if (asks(card))
            cards << card;
    }
    std::ranges::copy_if(opencode.unclear, std::back_inserter(cards), asks);
    return {CardWorthinessPolicy::filterIslandWorthy(cards, scan.home), unclearTranscripts};
}

QList<AgentSession> CLIAgentSessions::runningCards(const ScanContext &scan)
{
    return findRunning(scan).cards;
}

/// The agent may have had another turn between the last scan and its end.
static void addLastTurn(AgentSession &closed, const ScanContext &scan)
{
    const auto file = StampedFile::at(closed.transcriptPathText());
    if (!file || file->stamp.mtime() <= closed.lastActivity)
        return;
    const LiveAgentKind kind = closed.source == "codex"_L1 ? LiveAgentKind::Codex : LiveAgentKind::Pi;
    addTranscript(closed, {*file, CLITranscriptFinder::read(kind, *file, scan)}, scan);
    closed = ClosedCLIRetention::recentForm(closed);
}

/// Cards of sessions that were closed before this program saw them, or too long ago to be remembered.
static QList<AgentSession> closedCards(const QSet<QString> &shownTranscripts, const QSet<QString> &runningIds,
                                       const ScanContext &scan)
{
    QList<AgentSession> cards;
    for (const LiveAgentKind kind : {LiveAgentKind::Codex, LiveAgentKind::Pi}) {
        const QString source = LiveAgentKinds::sessionSource(kind);
        for (const CLITranscriptFinder::Found &found : CLITranscriptFinder::recent(kind, scan)) {
            const QString path = found.file.path;
            if (shownTranscripts.contains(path) || found.transcript.messages.isEmpty())
                continue;
            const QString lastingId = source + u':' + Transcripts::conversationId(path);
            const QString formerId = scan.caches.cliCardIds.find(path).value_or(lastingId);
            const bool isLeft = runningIds.contains(formerId); // its agent has gone on to another session
            if (isLeft && scan.scope == ScanScope::Live)
                continue;
            AgentSession card{
                .id = isLeft ? lastingId : formerId, .source = source, .cwd = scan.currentFolder(found.transcript.cwd)};
            card.projectName = scan.displayProjectName(card.cwd, {}, path);
            addTranscript(card, found, scan);
            scan.readBranch(card);
            cards << ClosedCLIRetention::recentForm(card);
        }
    }
    return CardWorthinessPolicy::filterIslandWorthy(cards, scan.home);
}

QList<AgentSession> CLIAgentSessions::findAllCLIAgentSessions(const ScanContext &scan)
{
    auto [running, transcripts] = findRunning(scan);
    const auto maxAge = ScanScopes::maxAge(scan.scope);
    QSet<QString> ids;
    for (const AgentSession &card : running) {
        scan.caches.closedCLISessions.remember(card, maxAge, scan.now);
        ids << card.id;
        if (card.transcriptPath) {
            transcripts << *card.transcriptPath;
            scan.caches.cliCardIds.store(*card.transcriptPath, card.id);
        }
    }
    const auto isWorthKeeping = [&](const AgentSession &card) {
        // Without a conversation, a click on the card would take up another one of its folder.
        const bool isEmpty = !card.transcriptPath && Text::isAmong(card.source, {u"codex", u"pi", u"opencode"});
        const bool isResumed = transcripts.contains(card.transcriptPathText());
        return !isEmpty && !isResumed && CardWorthinessPolicy::isIslandCardWorthy(card, scan.home);
    };
    QList<AgentSession> closed = scan.caches.closedCLISessions.retained(ids, maxAge, scan.now, isWorthKeeping);
    for (AgentSession &card : closed) {
        addLastTurn(card, scan);
        transcripts << card.transcriptPathText();
    }
    return running + closed + closedCards(transcripts, ids, scan);
}
