#include "Sessions/Agents/Claude/ClaudeScanner.h"

#include "Platform/Facilities/Terminals.h"
#include "Platform/ProcessFamily.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Quota/Claude/ClaudeCLIUsage.h"
#include "Sessions/Agents/Claude/ClaudeLiveList.h"
#include "Sessions/Agents/Claude/ClaudeProjects.h"
#include "Sessions/Discovery/CLI/CLIAgentSessions.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using ClaudeLiveList::Activity;

static constexpr auto longestStart = 5s;

static QString projectsRoot(const QString &claudeFolder)
{
    return claudeFolder + "/projects"_L1;
}

static QList<int> findClaudePids(const ScanContext &scan)
{
    const QString versions = scan.home.toLower() + "/.local/share/claude/versions"_L1;
    QList<int> pids = scan.candidatePids();
    pids.removeIf([&](int pid) {
        const QString path = scan.executablePath(pid);
        return !path.startsWith(versions) && !path.endsWith("/claude"_L1)
            && !(path.contains("/claude"_L1) && path.contains("claude-code"_L1));
    });
    return pids;
}

static QString guessedFolder(const StampedFile &transcript, const QString &home)
{
    const QString name = Paths::lastComponent(Paths::parent(transcript.path));
    return ClaudeProjects::decodeClaudeProjectPath(name, home).value_or(name);
}

/// The transcript tells the folder if `cwd` is empty.
static AgentSession cardOf(const ScanContext &scan, const StampedFile &transcript, const QString &cwd = {})
{
    const TranscriptTail tail = scan.caches.transcripts.get(transcript, ClaudeProjects::parseClaudeTranscriptUncached);
    AgentSession card{.id = "claude:"_L1 + Transcripts::sessionId(transcript),
                      .source = u"claude"_s,
                      .cwd = cwd,
                      .model = tail.model,
                      .status =
                          Transcripts::cursorStatusFromMessages(tail.messages, scan.age(transcript.stamp.mtime())),
                      .recentMessages = tail.messages,
                      .lastActivity = transcript.stamp.mtime(),
                      .transcriptPath = transcript.path,
                      .subtitle = tail.title};
    if (cwd.isEmpty())
        card.cwd = scan.currentFolder(tail.summaryCwd ? *tail.summaryCwd : guessedFolder(transcript, scan.home));
    card.projectName = scan.displayProjectName(card.cwd, {}, transcript.path);
    scan.readBranch(card);
    return card;
}

/// The card of a session that has no transcript yet, as before its first prompt.
static AgentSession freshCard(const ScanContext &scan, const ClaudeLiveList::Entry &entry)
{
    AgentSession card{.id = "claude:"_L1 + entry.sessionId,
                      .source = u"claude"_s,
                      .cwd = entry.cwd,
                      .projectName = scan.displayProjectName(entry.cwd),
                      .subtitle =
                          CLIAgentSessions::processSubtitlePrefix(LiveAgentKind::Claude) + QString::number(entry.pid)};
    scan.readBranch(card);
    return card;
}

/// A session that is open in a terminal has a card however long it has rested, as with the other tools.
static std::optional<AgentSession> listedCard(const ScanContext &scan, const QString &claudeFolder,
                                              const ClaudeLiveList::Entry &entry)
{
    const auto transcriptOf = [&](const QString &id) {
        return id.isEmpty() ? std::nullopt : ClaudeProjects::findTranscript(projectsRoot(claudeFolder), entry.cwd, id);
    };
    const auto own = transcriptOf(entry.sessionId);
    const auto transcript = own ? own : transcriptOf(entry.formerSessionId);
    const bool isInTurn = entry.activity == Activity::Busy || entry.activity == Activity::Waiting;
    const bool isOfInterest = entry.isInteractive || entry.viewerPid > 0
        || (transcript && (isInTurn || scan.isRecent(transcript->stamp.mtime())));
    if (!isOfInterest || ProjectFolders::isSubagentWorktree(entry.cwd))
        return std::nullopt;

    AgentSession card = transcript ? cardOf(scan, *transcript, entry.cwd) : freshCard(scan, entry);
    card.id = "claude:"_L1 + entry.sessionId;
    card.cliPid = entry.viewerPid > 0 ? entry.viewerPid : entry.pid;
    if (!entry.name.isEmpty())
        card.subtitle = entry.name;
    // List and transcript keep the name that the folder had when the agent was started.
    const QString folderNow = FileStamp::of(entry.cwd) ? QString() : scan.processes.folder(entry.pid);
    if (!folderNow.isEmpty() && folderNow != entry.cwd) {
        scan.caches.renamedFolders.store(entry.cwd, folderNow);
        card.cwd = folderNow;
        card.projectName = scan.displayProjectName(folderNow);
        scan.readBranch(card);
    }
    card.lastActivity = std::max(card.lastActivity, scan.startTime(entry.pid).value_or(card.lastActivity));
    if (entry.activity == Activity::Waiting) // a sub-agent may ask long after the transcript was last written
        card.lastActivity = std::max(card.lastActivity, entry.activitySince);
    const auto request =
        entry.wantsApproval ? ClaudeProjects::requestIn(card.transcriptPathText(), entry.activitySince) : std::nullopt;
    if (request)
        card.recentMessages << SessionChatMessage{.text = *request};
    if (entry.activity == Activity::Waiting)
        Transcripts::markAsWaiting(card, entry.activitySince);
    else if (entry.activity != Activity::Unknown)
        card.status = entry.activity == Activity::Busy ? SessionAgentStatus::Processing : SessionAgentStatus::Idle;
    if (entry.activity == Activity::Idle) // the session may have ended at a question, and been taken up again
        Transcripts::withdrawQuestions(card);
    if (entry.activity != Activity::Waiting && !entry.isPrompted) { // then no older error waits for anybody, either
        for (SessionChatMessage &message : card.recentMessages)
            message.id = {};
    }
    return card;
}

/// The card of a process in a terminal, if nothing tells which conversation it has.
static std::optional<AgentSession> bareCard(const ScanContext &scan, int pid)
{
    const QString cwd = scan.processes.folder(pid);
    if (cwd.isEmpty() || ProjectFolders::isSubagentWorktree(cwd) || ClaudeCLIUsage::isProbeWorkspace(cwd, scan.home)
        || scan.terminals.listening({pid}) != Listening::Yes)
        return std::nullopt;
    AgentSession card = freshCard(scan, {.pid = pid, .sessionId = CLIAgentSessions::processKey(pid), .cwd = cwd});
    card.cliPid = pid;
    card.lastActivity = scan.startTime(pid).value_or(card.lastActivity);
    return card;
}

/// The card of a process that still shows its first question.
static std::optional<AgentSession> askingCard(const ScanContext &scan, int pid, const QDateTime &since)
{
    auto card = !scan.isWary && scan.age(since) < longestStart ? std::nullopt : bareCard(scan, pid);
    if (card) {
        card->lastActivity = since;
        Transcripts::markAsWaiting(*card);
    }
    return card;
}

/// Claude Code runs its own program for other things too.
static bool isHelper(const ScanContext &scan, int pid, const QList<int> &claudePids)
{
    constexpr int mostAncestors = 4;
    return std::ranges::any_of(ProcessFamily::withAncestors(pid, mostAncestors, scan.processes),
                               [&](int ancestor) { return ancestor != pid && claudePids.contains(ancestor); });
}

/// Whether this shows Claude Code's list of agents, or keeps those in the background: such a process has no session, or
/// one that the live list names.
static bool isForBackground(const ScanContext &scan, int pid)
{
    return Text::isAmong(scan.cachedProcessArgs(pid).value(1),
                         {u"agents", u"attach", u"daemon", u"--bg-pty-host", u"--bg-spare"});
}

/// The transcripts that a Claude may have of which the live list tells nothing.
static QList<StampedFile> possibleTranscripts(const ScanContext &scan, int pid, const QList<AgentSession> &others)
{
    const QString cwd = scan.processes.folder(pid);
    if (cwd.isEmpty() || ProjectFolders::isSubagentWorktree(cwd))
        return {};
    const QString root = projectsRoot(scan.agentFolder(LiveAgentKind::Claude, pid));
    QList<StampedFile> files = scan.list(ClaudeProjects::folderOf(root, cwd), ".jsonl"_L1);
    files.removeIf([&](const StampedFile &file) {
        return !Transcripts::mayBelongToProcess(file.stamp, scan.startTime(pid))
            || std::ranges::find(others, file.path, &AgentSession::transcriptPathText) != others.end();
    });
    scan.keepNewest(files);
    return files;
}

struct ActiveSessions
{
    QList<AgentSession> cards;
    QStringList parkedIds; ///< of sessions that go on under another one
    QStringList unclear; ///< transcripts that one of several processes may have
    bool isEachProcessKnown = true;
};

static ActiveSessions activeSessions(const ScanContext &scan)
{
    ActiveSessions active;
    const QList<int> pids = findClaudePids(scan);
    QList<int> unlisted = pids;
    unlisted.removeIf([&](int pid) { return isHelper(scan, pid, pids) || isForBackground(scan, pid); });
    for (const QString &folder : scan.agentFolders(LiveAgentKind::Claude)) {
        for (const ClaudeLiveList::Entry &entry : ClaudeLiveList::read(folder, scan.processes, pids)) {
            unlisted.removeOne(entry.pid);
            active.parkedIds << "claude:"_L1 + entry.formerSessionId;
            if (entry.parkedJobId.isEmpty())
                Transcripts::addIfNew(active.cards, listedCard(scan, folder, entry));
        }
    }
    const QList<AgentSession> listed = active.cards;
    for (const int pid : std::as_const(unlisted)) {
        const QString cwd = scan.processes.folder(pid);
        const QList<StampedFile> transcripts = possibleTranscripts(scan, pid, listed);
        const bool isAlone = std::ranges::count(unlisted, cwd, [&](int id) { return scan.processes.folder(id); }) == 1;
        std::optional<AgentSession> card;
        if (const auto since = ClaudeLiveList::sessionlessSince(scan.agentFolder(LiveAgentKind::Claude, pid), pid)) {
            card = askingCard(scan, pid, *since);
        } else if (isAlone && !transcripts.isEmpty()) {
            card = cardOf(scan, transcripts.constFirst(), cwd);
            card->cliPid = pid;
        } else {
            card = bareCard(scan, pid);
            for (const StampedFile &transcript : transcripts)
                active.unclear << transcript.path;
        }
        const bool hasJustEnded = !scan.processes.isAlive(pid);
        active.isEachProcessKnown &= card || hasJustEnded;
        Transcripts::addIfNew(active.cards, card);
    }
    return active;
}

QList<AgentSession> ClaudeScanner::findActiveClaudeSessions(const ScanContext &scan)
{
    return activeSessions(scan).cards;
}

QList<AgentSession> ClaudeScanner::findClaudeSessionsFromTranscripts(const ScanContext &scan)
{
    QList<StampedFile> transcripts;
    for (const QString &claudeFolder : scan.agentFolders(LiveAgentKind::Claude)) {
        for (const StampedFile &folder : StampedFile::list(projectsRoot(claudeFolder)))
            transcripts += scan.list(folder, ".jsonl"_L1);
    }
    transcripts.removeIf([](const StampedFile &file) { return file.path.endsWith("/.jsonl"_L1); });
    scan.keepNewest(transcripts);

    QList<AgentSession> cards;
    for (const StampedFile &transcript : std::as_const(transcripts))
        Transcripts::addIfNew(cards, cardOf(scan, transcript));
    return cards;
}

QList<AgentSession> ClaudeScanner::discoverClaudeSessions(const ScanContext &scan)
{
    // Not merged: the card of a process has all that its transcript tells, and knows better what goes on.
    auto [cards, parkedIds, unclear, isEachProcessKnown] = activeSessions(scan);
    // A lookup is kept for a while, and what has no transcript can't be taken up again once its process has ended.
    if (scan.scope == ScanScope::Lookup)
        cards.removeIf([](const AgentSession &card) { return !card.transcriptPath; });
    for (AgentSession &card : findClaudeSessionsFromTranscripts(scan)) {
        if (isEachProcessKnown) { // so this session's process has ended, maybe in the middle of a turn
            card.status = SessionAgentStatus::Idle;
            Transcripts::withdrawQuestions(card);
        }
        if (!parkedIds.contains(card.id) && !unclear.contains(card.transcriptPathText()))
            Transcripts::addIfNew(cards, card);
    }
    return cards;
}
