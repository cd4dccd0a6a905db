#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Hosts/HostAppLabelPolicy.h"
#include "Sessions/Projects/ProjectNames.h"
#include "Sessions/SessionResumePolicy.h"

using namespace Qt::StringLiterals;
using Role = CLIAgentProcess::Role;

QString CLIAgentSessions::processKey(int pid)
{
    // A card's short id is the first eight characters of its key: in decimal, those of neighbours could be the same.
    return u"%1-%2"_s.arg(pid % 65536, 4, 16, QChar(u'0')).arg(pid);
}

QString CLIAgentSessions::processSubtitlePrefix(LiveAgentKind kind)
{
    return u"live %1 · pid "_s.arg(LiveAgentKinds::displayName(kind));
}

AgentSession CLIAgentSessions::processCard(const CLIAgentProcess &process, const ScanContext &scan)
{
    const QString source = LiveAgentKinds::sessionSource(process.kind);
    AgentSession card{.id = source + u':' + processKey(process.pid),
                      .source = source,
                      .cwd = process.cwd,
                      .lastActivity = process.startedAt.value_or(AgentSession::distantPast()),
                      .cliPid = process.pid,
                      .subtitle = processSubtitlePrefix(process.kind) + QString::number(process.pid)};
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

static void addTranscript(AgentSession &card, const TranscriptOwners::Session &found, const ScanContext &scan)
{
    card.model = found.transcript.model;
    card.status = found.transcript.status;
    card.recentMessages = found.transcript.messages;
    card.lastActivity = std::max(card.lastActivity, found.file.stamp.mtime());
    card.transcriptPath = found.file.path;
    if (found.transcript.title)
        card.subtitle = found.transcript.title;
    const QString folder = found.transcript.cwd;
    if (folder.startsWith(SessionResumePolicy::agentFolder(card) + "/worktrees/"_L1)) { // made and used by the agent
        const QString started = std::exchange(card.cwd, folder);
        scan.readBranch(card);
        card.cwd = started;
    }
}

/// Without helpers and servers, or each would be remembered and come back as a closed session.
RunningCards CLIAgentSessions::cardsWith(const QList<CLIAgentProcess> &processes,
                                         const TranscriptOwners::Found &sessions, const ScanContext &scan)
{
    RunningCards running;
    for (const CLIAgentProcess &process : processes) {
        const auto session = sessions.byPid.constFind(process.pid);
        const bool isFound = session != sessions.byPid.cend();
        if (!isFound && process.role != Role::Session)
            continue;
        AgentSession card = processCard(process, scan);
        if (isFound)
            addTranscript(card, *session, scan);
        if (isFound && session->isCutOff) {
            card.status = SessionAgentStatus::Idle;
            Transcripts::withdrawQuestions(card);
        }
        running.cards << card;
    }
    // Where one of several agents may ask a question, the user is told of it too, and none of them gets an order.
    for (const auto &[pid, session] : sessions.unclear.asKeyValueRange()) {
        running.unclear << session.file.path;
        AgentSession card = processCard(*std::ranges::find(processes, pid, &CLIAgentProcess::pid), scan);
        card.id = card.source + u':' + Transcripts::conversationId(session.file.path);
        addTranscript(card, session, scan);
        if (AgentReadinessPolicy::showsDialog(card))
            running.cards << card;
    }
    return running;
}

/// Those entries, and what stands in the folders among them.
static QList<StampedFile> filesAmong(const QList<StampedFile> &entries, int depth, const ScanContext &scan)
{
    QList<StampedFile> files;
    for (const StampedFile &entry : entries) {
        if (entry.stamp.isFolder && depth > 0)
            files << filesAmong(scan.list(entry), depth - 1, scan);
        else if (entry.path.endsWith(".jsonl"_L1))
            files << entry;
    }
    return files;
}

QList<StampedFile> CLIAgentSessions::filesBelowFolder(LiveAgentKind kind, const ScanContext &scan)
{
    constexpr int deepest = 3; // in a folder for each day
    QList<StampedFile> files;
    for (const QString &folder : scan.agentFolders(kind))
        files << filesAmong(scan.list(folder + u'/' + CodingAgents::of(kind).conversations), deepest, scan);
    return files;
}

RunningCards CLIAgentSessions::cardsByFolder(LiveAgentKind kind, const QList<CLIAgentProcess> &all,
                                             const ScanContext &scan)
{
    QList<CLIAgentProcess> processes = all;
    processes.removeIf([kind](const CLIAgentProcess &agent) { return agent.kind != kind; });
    QList<CLIAgentProcess> started = processes;
    started.removeIf([](const CLIAgentProcess &process) { return !process.startedAt; });
    const AgentDriver &driver = AgentDriver::of(kind);
    TranscriptOwners owners(scan);
    for (const StampedFile &file : driver.read ? driver.files(kind, scan) : QList<StampedFile>()) {
        for (const CLIAgentProcess &process : std::as_const(started)) {
            const bool isNamed = scan.cachedProcessArgs(process.pid).contains(Transcripts::conversationId(file.path));
            if (!isNamed && file.stamp.mtime() < process.startedAt->addSecs(-1))
                continue;
            const CLITranscript transcript = TranscriptOwners::read(kind, file, scan);
            if (isNamed || TranscriptOwners::isOfFolder(process, transcript, scan))
                owners.add(process, {file, transcript}, {}, isNamed);
        }
    }
    return cardsWith(processes, owners.settle(started), scan);
}

static RunningCards findRunning(const ScanContext &scan)
{
    const QList<CLIAgentProcess> processes = CLIAgentProcess::all(scan);
    RunningCards running;
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        if (std::ranges::find(processes, kind, &CLIAgentProcess::kind) == processes.end())
            continue;
        const RunningCards ofKind = AgentDriver::of(kind).cardsOf(kind, processes, scan);
        running.cards << ofKind.cards;
        running.unclear += ofKind.unclear;
    }
    running.cards = CardWorthinessPolicy::filterIslandWorthy(running.cards, scan.home);
    return running;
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
    addTranscript(closed, {*file, TranscriptOwners::read(LiveAgentKinds::fromSource(closed.source), *file, scan)},
                  scan);
    closed = ClosedCLIRetention::recentForm(closed);
}

/// The sessions of a tool as far back as the scan looks, open or not.
static QList<TranscriptOwners::Session> recentSessions(LiveAgentKind kind, const ScanContext &scan)
{
    const AgentDriver &driver = AgentDriver::of(kind);
    QList<StampedFile> files = driver.read ? driver.files(kind, scan) : QList<StampedFile>();
    scan.keepNewest(files);
    QList<TranscriptOwners::Session> sessions;
    for (const StampedFile &file : std::as_const(files)) {
        if (const CLITranscript transcript = TranscriptOwners::read(kind, file, scan); !transcript.isSubagent)
            sessions << TranscriptOwners::Session{file, transcript};
    }
    return sessions;
}

/// Cards of sessions that were closed before this program saw them, or too long ago to be remembered.
static QList<AgentSession> closedCards(const QSet<QString> &shownTranscripts, const QSet<QString> &runningIds,
                                       const ScanContext &scan)
{
    QList<AgentSession> cards;
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        const QString source = LiveAgentKinds::sessionSource(kind);
        for (const TranscriptOwners::Session &found : recentSessions(kind, scan)) {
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
        const bool isEmpty = !card.transcriptPath && AgentDriver::of(card).keepsSessions();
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
