/*
 * Makes session cards for Claude, from running processes and from the transcripts on disk. A
 * process is first looked up in the tool's own list of live sessions, then by the session id that
 * an earlier scan remembered for it. If both fail, it gets a card for a question shown before any
 * session, or the newest free transcript of its folder. `discoverClaudeSessions` puts these cards
 * first and adds those of the remaining transcripts. The steps depend on their order, as each one
 * leaves out what the earlier ones have claimed.
 */
#include "Sessions/Discovery/Claude/ClaudeScanner.h"

#include "Platform/Facilities/Terminals.h"
#include "Platform/Storage/Paths.h"
#include "Quota/Claude/ClaudeCLIUsage.h"
#include "Sessions/Discovery/Claude/ClaudeLiveList.h"
#include "Sessions/Discovery/Claude/ClaudeProjects.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/SessionProcessDeduplication.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using ClaudeLiveList::Activity;

// How long a process without a session may just be starting up, before it is taken to wait at a
// question.
static constexpr auto longestStart = 5s;

static QString projectsRoot(const QString &claudeFolder)
{
    return claudeFolder + "/projects"_L1;
}

static QList<int> findClaudePids(const ScanContext &scan)
{
    const QString versions = scan.home.toLower() + "/.local/share/claude/versions"_L1;
    QList<int> pids = scan.candidatePids();
    // An executable below the versions folder counts whatever it is called. Elsewhere it has to be
    // named "claude", or have both "/claude" and "claude-code" in its path.
    pids.removeIf([&](int pid) {
        const QString path = scan.executablePath(pid);
        return !path.startsWith(versions) && !path.endsWith("/claude"_L1)
            && !(path.contains("/claude"_L1) && path.contains("claude-code"_L1));
    });
    return pids;
}

static QString processKey(const ScanContext &scan, int pid)
{
    // The system gives process ids out again, so the start time is part of the key. Otherwise a
    // new process could inherit the session id remembered for an old one.
    return u"%1 %2"_s.arg(pid).arg(scan.processes.status(pid).value_or(Processes::Status()).startTicks);
}

static QString guessedFolder(const StampedFile &transcript, const QString &home)
{
    // The folder of a transcript is named after the project's path. If that name can't be decoded,
    // it stands in for the path itself.
    const QString name = Paths::lastComponent(Paths::parent(transcript.path));
    return ClaudeProjects::decodeClaudeProjectPath(name, home).value_or(name);
}

/// Without a `cwd` the transcript tells it.
static AgentSession cardOf(const ScanContext &scan, const StampedFile &transcript, const QString &cwd = {})
{
    const TranscriptTail tail = scan.caches.transcripts.get(transcript, ClaudeProjects::parseClaudeTranscriptUncached);
    // The status here is judged from the last messages and the age of the file. `listedCard`
    // replaces it where the live list says more.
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
    // The folder noted in the transcript goes before the one guessed from the folder's name, and
    // either is mapped to where it is now. This has to come before the project name and the
    // branch, which are taken from it.
    if (cwd.isEmpty())
        card.cwd = scan.currentFolder(tail.summaryCwd ? *tail.summaryCwd : guessedFolder(transcript, scan.home));
    card.projectName = scan.displayProjectName(card.cwd, {}, transcript.path);
    scan.readBranch(card);
    return card;
}

/// There is no transcript before the first prompt.
static AgentSession freshCard(const ScanContext &scan, const ClaudeLiveList::Entry &entry)
{
    AgentSession card{.id = "claude:"_L1 + entry.sessionId,
                      .source = u"claude"_s,
                      .cwd = entry.cwd,
                      .projectName = scan.displayProjectName(entry.cwd),
                      .subtitle = SessionProcessDeduplication::processSubtitlePrefix(LiveAgentKind::Claude)
                          + QString::number(entry.pid)};
    scan.readBranch(card);
    return card;
}

/// One that is open in a terminal has a card however long it has rested, as the other tools' have.
static std::optional<AgentSession> listedCard(const ScanContext &scan, const QString &claudeFolder,
                                              const ClaudeLiveList::Entry &entry)
{
    const auto transcript = ClaudeProjects::findTranscript(projectsRoot(claudeFolder), entry.cwd, entry.sessionId);
    // A session that isn't interactive needs a transcript, and must be in a turn or have been
    // written to recently. One that rests at an old transcript gets no card.
    const bool isInTurn = entry.activity == Activity::Busy || entry.activity == Activity::Waiting;
    const bool isOfInterest =
        entry.isInteractive || (transcript && (isInTurn || scan.isRecent(transcript->stamp.mtime())));
    if (!isOfInterest || ProjectFolders::isSubagentWorktree(entry.cwd))
        return std::nullopt;

    AgentSession card = transcript ? cardOf(scan, *transcript, entry.cwd) : freshCard(scan, entry);
    card.cliPid = entry.pid;
    // The name in the list goes before the title from the transcript and before the process number
    // of a fresh card.
    if (!entry.name.isEmpty())
        card.subtitle = entry.name;
    // List and transcript keep the name that the folder had when the agent was started.
    const QString folderNow = FileStamp::of(entry.cwd) ? QString() : scan.processes.folder(entry.pid);
    // `folderNow` stays empty while the listed folder still exists, so the process is asked for
    // its folder only after a move. The project name and the branch came from the old path and are
    // taken anew.
    if (!folderNow.isEmpty() && folderNow != entry.cwd) {
        scan.caches.renamedFolders.store(entry.cwd, folderNow);
        card.cwd = folderNow;
        card.projectName = scan.displayProjectName(folderNow);
        scan.readBranch(card);
    }
    // An old session that was just taken up again counts from the start of its process: with a
    // transcript last written on Monday and a start on Wednesday, the card says Wednesday. An
    // unknown start changes nothing.
    card.lastActivity = std::max(card.lastActivity, scan.startTime(entry.pid).value_or(card.lastActivity));
    if (entry.activity == Activity::Waiting) // a sub-agent may ask long after the transcript was last written
        card.lastActivity = std::max(card.lastActivity, entry.activitySince);
    // An unknown activity leaves the status that the transcript gave.
    if (entry.activity == Activity::Waiting)
        Transcripts::markAsWaiting(card, entry.activitySince);
    else if (entry.activity != Activity::Unknown)
        card.status = entry.activity == Activity::Busy ? SessionAgentStatus::Processing : SessionAgentStatus::Idle;
    if (entry.activity == Activity::Idle) // it took the session up again after an end at a question
        Transcripts::withdrawQuestions(card);
    return card;
}

/// For a process that still shows its first question.
static std::optional<AgentSession> askingCard(const ScanContext &scan, int pid, const QDateTime &since)
{
    const QString cwd = scan.processes.folder(pid);
    // The terminal must surely be listening, as nothing else shows that the process waits for the
    // user. In the first 5 seconds it may still be starting, so no card is made then unless the
    // scan is wary.
    if (cwd.isEmpty() || ProjectFolders::isSubagentWorktree(cwd) || ClaudeCLIUsage::isProbeWorkspace(cwd, scan.home)
        || scan.terminals.listening({pid}) != Listening::Yes || (!scan.isWary && scan.age(since) < longestStart))
        return std::nullopt;
    // There is no session id yet, so a key of the process takes its place in the card's id.
    AgentSession card =
        freshCard(scan, {.pid = pid, .sessionId = SessionProcessDeduplication::processKey(pid), .cwd = cwd});
    card.cliPid = pid;
    card.lastActivity = since;
    Transcripts::markAsWaiting(card);
    return card;
}

/// For a process that is not listed: the newest transcript of its folder that no other has.
static std::optional<AgentSession> guessedCard(const ScanContext &scan, int pid, const QList<AgentSession> &others)
{
    const QString cwd = scan.processes.folder(pid);
    if (cwd.isEmpty() || ProjectFolders::isSubagentWorktree(cwd))
        return std::nullopt;
    const QString claudeFolder = scan.agentFolder(LiveAgentKind::Claude, pid);
    // Transcripts that other cards have are left out, so two unlisted processes in one folder
    // don't both get the newest.
    QStringList taken;
    for (const AgentSession &other : others)
        taken << other.transcriptPathText();
    const auto folder = StampedFile::at(ClaudeProjects::folderOf(projectsRoot(claudeFolder), cwd));
    const auto transcript =
        folder ? Transcripts::findMostRecentJSONLFile(scan, *folder, scan.startTime(pid), taken) : std::nullopt;
    // An old transcript would more likely be from an earlier process than from this one, so
    // nothing is guessed then.
    if (!transcript || !scan.isRecent(transcript->stamp.mtime()))
        return std::nullopt;
    AgentSession card = cardOf(scan, *transcript, cwd);
    card.cliPid = pid;
    return card;
}

QList<AgentSession> ClaudeScanner::findActiveClaudeSessions(const ScanContext &scan)
{
    QList<AgentSession> cards;
    QList<int> pids = findClaudePids(scan);
    for (const QString &folder : scan.agentFolders(LiveAgentKind::Claude)) {
        for (const ClaudeLiveList::Entry &entry : ClaudeLiveList::read(folder, scan.processes, pids)) {
            // What is left after all folders are read has no entry in any of the lists and goes on
            // to the next step.
            pids.removeOne(entry.pid);
            // Remembered for later scans, in which the entry of this process may be missing.
            scan.caches.claudeSessions.store(processKey(scan, entry.pid), entry.sessionId);
            Transcripts::addIfNew(cards, listedCard(scan, folder, entry));
        }
    }
    QList<int> unknown;
    for (const int pid : std::as_const(pids)) {
        // In two containers they may have the same id, and so one entry, which is that of the last to write it.
        if (const auto sessionId = scan.caches.claudeSessions.find(processKey(scan, pid))) {
            // Stands in for the missing entry, with the folder taken from the process itself.
            const ClaudeLiveList::Entry entry{.pid = pid, .sessionId = *sessionId, .cwd = scan.processes.folder(pid)};
            Transcripts::addIfNew(cards, listedCard(scan, scan.agentFolder(LiveAgentKind::Claude, pid), entry));
        } else {
            unknown << pid;
        }
    }
    // These come last, when the cards of all processes with a known session are there. Each new
    // card is also added before the next guess, which then leaves its transcript alone.
    for (const int pid : std::as_const(unknown)) {
        const auto asksSince = ClaudeLiveList::sessionlessSince(scan.agentFolder(LiveAgentKind::Claude, pid), pid);
        Transcripts::addIfNew(cards, asksSince ? askingCard(scan, pid, *asksSince) : guessedCard(scan, pid, cards));
    }
    return cards;
}

QList<AgentSession> ClaudeScanner::findClaudeSessionsFromTranscripts(const ScanContext &scan)
{
    QList<StampedFile> transcripts;
    for (const QString &claudeFolder : scan.agentFolders(LiveAgentKind::Claude)) {
        for (const StampedFile &folder : StampedFile::list(projectsRoot(claudeFolder)))
            transcripts += scan.list(folder, ".jsonl"_L1);
    }
    // A file called just ".jsonl" has no session id in its name.
    transcripts.removeIf([](const StampedFile &file) { return file.path.endsWith("/.jsonl"_L1); });
    // Cut down before the cards are made, as each card needs its transcript read.
    scan.keepNewest(transcripts);

    QList<AgentSession> cards;
    for (const StampedFile &transcript : std::as_const(transcripts))
        Transcripts::addIfNew(cards, cardOf(scan, transcript));
    return cards;
}

QList<AgentSession> ClaudeScanner::discoverClaudeSessions(const ScanContext &scan)
{
    // Not merged: the card of a process has all that its transcript tells, and knows better what goes on.
    QList<AgentSession> cards = findActiveClaudeSessions(scan);
    // A lookup is kept for a while, and what has no transcript can't be taken up again once its process has ended.
    const bool isEachProcessKnown = std::ranges::all_of(findClaudePids(scan), [&](int pid) {
        // A process without a card could be the one that writes any of the transcripts below, so a
        // single one makes this false.
        return std::ranges::find(std::as_const(cards), pid, &AgentSession::cliPidOrZero) != cards.cend();
    });
    // Has to come after the check above: a fresh session has a card without a transcript, and once
    // that is removed its process would seem unknown.
    if (scan.scope == ScanScope::Lookup)
        cards.removeIf([](const AgentSession &card) { return !card.transcriptPath; });
    for (AgentSession &card : findClaudeSessionsFromTranscripts(scan)) {
        // Otherwise the status judged from the transcript stands, as a process that couldn't be
        // matched may still be working on it.
        if (isEachProcessKnown) { // so this one's has ended, maybe in the middle of a turn
            card.status = SessionAgentStatus::Idle;
            Transcripts::withdrawQuestions(card);
        }
        Transcripts::addIfNew(cards, card);
    }
    return cards;
}
