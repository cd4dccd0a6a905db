/*
 * Makes cards from the session rows of OpenCode's databases and decides which running process has
 * which session. Processes are grouped by the database that their environment selects and matched
 * only with its top-level sessions. The evidence comes from arguments, folders, times, window
 * titles and the log, and ConversationOwners::find settles it. A running agent's card then takes
 * over the id of its session, while the scan of the database drops cards whose owner is unclear.
 * Rows, messages and log runs are read through the caches of the ScanContext.
 */
#include "Sessions/Agents/Opencode/OpencodeScanner.h"

#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/CLI/ConversationOwners.h"
#include "Sessions/Discovery/CLI/ShownConversation.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Turn = OpencodeSessionRow::Turn;

namespace {

struct Process
{
    int pid = 0;
    QString key;
    QString cwd;
    // AgentSession::distantPast() if unknown, so that no session is ruled out for having been
    // active before the process began.
    QDateTime startedAt;
    QStringList arguments;
};

} // namespace

// Ends in a slash, as callers append a file name: XDG_DATA_HOME=/data gives "/data/opencode/".
static QString dataFolder(const QString &home, const QProcessEnvironment &environment)
{
    const QString chosen = ProjectFolders::expandHomeEnv(environment.value(u"XDG_DATA_HOME"_s), home);
    return (chosen.isEmpty() ? home + "/.local/share"_L1 : chosen) + "/opencode/"_L1;
}

QString OpencodeScanner::databasePath(const QString &home, const QProcessEnvironment &environment)
{
    // An absolute path is taken as it is, while a bare name such as "test.db" is placed in the
    // data folder.
    const QString chosen = ProjectFolders::expandHomeEnv(environment.value(u"OPENCODE_DB"_s), home);
    if (chosen.startsWith(u'/'))
        return chosen;
    return dataFolder(home, environment) + (chosen.isEmpty() ? u"opencode.db"_s : chosen);
}

// Drops rows without an id or a folder, since the matching below relies on both. Folders are
// brought up to date here, before callers compare them with those of processes.
static QList<OpencodeSessionRow> rowsOf(const ScanContext &scan, const QString &database)
{
    QList<OpencodeSessionRow> rows =
        scan.caches.opencode.opencodeRows(database, scan.now, scan.isWary ? Force::Yes : Force::No);
    rows.removeIf([](const OpencodeSessionRow &row) { return row.id.isEmpty() || row.directory.isEmpty(); });
    for (OpencodeSessionRow &row : rows)
        row.directory = scan.currentFolder(row.directory);
    return rows;
}

/// The OpenCodes among the agents, by the database that they use.
static QHash<QString, QList<Process>> opencodesAmong(const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    QHash<QString, QList<Process>> processes;
    for (const CLIAgentProcess &agent : agents) {
        if (agent.kind == LiveAgentKind::OpenCode)
            processes[OpencodeScanner::databasePath(scan.home, scan.environmentOf(agent.pid))].append(
                {agent.pid, agent.key, agent.cwd, agent.startedAt.value_or(AgentSession::distantPast()),
                 scan.cachedProcessArgs(agent.pid)});
    }
    return processes;
}

// Takes a tool call for one that waits for approval once its session has been quiet long enough.
// After 3 seconds a command counts and a file tool does not yet; a wary scan doesn't wait at all.
static bool holdsTool(const OpencodeSessionRow &row, const ScanContext &scan)
{
    if (row.turn != Turn::HoldsCommand && row.turn != Turn::HoldsFileTool)
        return false;
    // Writing a file waits for the language server's opinion.
    return scan.isWary || scan.age(row.lastActivity()) >= (row.turn == Turn::HoldsCommand ? 2s : 8s);
}

/// The session with the call that waits. A sub-agent asks in the window of its parent.
static std::optional<OpencodeSessionRow> waitingForApproval(const OpencodeSessionRow &row, const QString &database,
                                                            const ScanContext &scan)
{
    if (holdsTool(row, scan))
        return row;
    // The rows are read again only while a tool runs, as that tool may be a sub-agent. Only direct
    // children are considered.
    const QList<OpencodeSessionRow> rows =
        row.turn == Turn::RunsTool ? rowsOf(scan, database) : QList<OpencodeSessionRow>();
    const auto child = std::ranges::find_if(
        rows, [&](const OpencodeSessionRow &other) { return other.parentId == row.id && holdsTool(other, scan); });
    return child == rows.end() ? std::nullopt : std::optional(*child);
}

/// A process that was killed leaves its turn open for good.
static void showTurn(AgentSession &card, const OpencodeSessionRow &row, const QString &database,
                     const QList<Process> &processes, const ScanContext &scan)
{
    // A process attends the session if it shares its folder or names it in its arguments, and the
    // session was active no more than a second before the process began: a start at 10:00:05 still
    // accepts activity at 10:00:04.
    const bool isAttended = std::ranges::any_of(processes, [&](const Process &process) {
        return (process.cwd == row.directory || process.arguments.contains(row.id))
            && process.startedAt.addSecs(-1) <= row.lastActivity();
    });
    // A card that already shows a dialog keeps its status, as an open turn would otherwise mark it
    // as busy.
    const bool asks = AgentReadinessPolicy::showsDialog(card);
    if (!isAttended) {
        Transcripts::withdrawQuestions(card);
    } else if (const auto waiting = waitingForApproval(row, database, scan)) {
        // The command may be that of a sub-agent, shown on its parent's card. File tools have
        // none, hence the general text.
        card.recentMessages << SessionChatMessage{.id = Transcripts::idOfAsk(row.lastActivity()),
                                                  .text = waiting->command.isEmpty() ? u"Waiting for approval"_s
                                                                                     : waiting->command,
                                                  .pendingBlockingTool = true};
    } else if (row.turn != Turn::Ended && !asks) {
        card.status = row.turn == Turn::Answers ? SessionAgentStatus::Processing : SessionAgentStatus::Running;
    }
}

static QList<AgentSession> cardsOf(const ScanContext &scan, const QString &database,
                                   const QList<OpencodeSessionRow> &rows, const QList<Process> &processes)
{
    // One list per row, in the same order. The loop uses the number of cards made so far as its
    // index, so each row must add exactly one card.
    const auto messages = scan.caches.opencode.readOpencodeRecentMessages(database, rows);
    QList<AgentSession> cards;
    for (const OpencodeSessionRow &row : rows) {
        AgentSession card{.id = "opencode:"_L1 + row.id,
                          .source = u"opencode"_s,
                          .cwd = row.directory,
                          .projectName = scan.displayProjectName(row.directory),
                          .model = row.model,
                          .recentMessages = messages[cards.size()],
                          .lastActivity = row.lastActivity(),
                          .transcriptPath = "opencode-db://"_L1 + row.id,
                          .subtitle = OpencodeScanner::cleanOpencodeTitle(row.title)};
        if (!row.parentId.isEmpty())
            card.parentSessionId = "opencode:"_L1 + row.parentId;
        // Needs the messages in place, since it may append an approval to them or withdraw
        // questions.
        showTurn(card, row, database, processes, scan);
        scan.readBranch(card);
        cards << card;
    }
    return cards;
}

QList<AgentSession> OpencodeScanner::findOpencodeSessionsFromDB(const ScanContext &scan)
{
    QList<AgentSession> cards;
    for (const QString &database : scan.places(std::bind_front(databasePath, scan.home))) {
        QList<OpencodeSessionRow> rows = rowsOf(scan, database);
        // Old sessions and those in an agent's own configuration folder are dropped first, so that
        // processes are looked up only if something remains.
        rows.removeIf([&](const OpencodeSessionRow &row) {
            return !scan.isRecent(row.lastActivity()) || ProjectFolders::isAgentConfigCwd(row.directory, scan.home);
        });
        if (rows.isEmpty())
            continue;
        const QList<CLIAgentProcess> agents = CLIAgentProcess::all(scan);
        // Without a process for this database the list is empty, and its sessions are then treated
        // as unattended.
        cards << cardsOf(scan, database, rows, opencodesAmong(agents, scan).value(database));
        // One of several agents has these open: a click on their cards would open them once more.
        for (const AgentSession &unclear : conversationsOf(agents, scan).unclear)
            cards.removeIf([&](const AgentSession &card) { return card.id == unclear.id; });
    }
    return CardWorthinessPolicy::filterIslandWorthy(cards, scan.home);
}

/// The sessions that each process has worked on, the latest first, as far as the log tells its runs apart.
static QHash<int, QStringList> loggedSessions(const QList<Process> &processes, const ScanContext &scan)
{
    QHash<int, QStringList> sessions;
    QSet<QString> folders;
    for (const Process &process : processes)
        folders << process.cwd;
    if (folders.size() == processes.size()) // their folders tell them apart, and the log is long
        return sessions;
    // An empty list has returned above, its sizes both being zero, so there is a first process.
    // Its environment stands for those of the others.
    const QString log = dataFolder(scan.home, scan.environmentOf(processes.constFirst().pid)) + "log/opencode.log"_L1;
    for (const OpencodeLog::Run &run : scan.caches.opencodeRuns.get(log, OpencodeLog::runs)) {
        // A run is assigned only if one process remains that has no run yet, has the same folder
        // and started when the run did. Two that started together in one folder both remain, and
        // the run goes to neither.
        QList<Process> possible = processes;
        possible.removeIf([&](const Process &process) {
            return sessions.contains(process.pid) || run.directory != process.cwd
                || !ConversationOwners::isStart(run.begunAt, process.startedAt);
        });
        if (possible.size() == 1)
            sessions.insert(possible[0].pid, run.sessionIds);
    }
    return sessions;
}

/// The session that a process has by the title of its window and by its log; empty for a new one.
static std::optional<QString> toldBy(const Process &process, const QString &title, const QStringList &logged,
                                     const QList<OpencodeSessionRow> &rows)
{
    const bool isUntitled = title == "OpenCode"_L1; // without a session, and until that has a title of its own
    QStringList called;
    for (const OpencodeSessionRow &row : rows) {
        // An untitled window fits sessions that have only a placeholder title and were active
        // since the process began. Otherwise the part after the prefix is compared: "OC | Fix
        // login" looks for "Fix login".
        const bool isCalled = isUntitled
            ? row.lastActivity() >= process.startedAt && !OpencodeScanner::cleanOpencodeTitle(row.title)
            : ShownConversation::isCalled(row.title, title.section("OC | "_L1, 1));
        if (row.directory == process.cwd && isCalled)
            called << row.id;
    }
    // The strongest evidence is a session on which title and log agree; among several, the one
    // worked on last wins.
    const auto latest = std::ranges::find_if(logged, [&](const QString &id) { return called.contains(id); });
    if (latest != logged.end())
        return *latest;
    // If no session fits the title, an untitled window means a new session, told by an empty
    // string. For a titled one the log's latest session is taken, and without a log nothing is
    // known.
    if (called.isEmpty())
        return isUntitled ? QString() : logged.isEmpty() ? std::nullopt : std::optional(logged.constFirst());
    // Without support from the log, a title decides only if a single session has it. An untitled
    // window with candidates stays undecided.
    return !isUntitled && called.size() == 1 ? std::optional(called.constFirst()) : std::nullopt;
}

// Sorts the processes by how firmly they point to this session: those whose arguments lead to it
// are named, and those that merely share its folder and were running when it was last active are
// possible.
static ConversationOwners::Conversation conversationOf(const OpencodeSessionRow &row, const QList<Process> &processes,
                                                       const QList<OpencodeSessionRow> &rows)
{
    ConversationOwners::Conversation conversation{
        .name = row.id, .begunAt = QDateTime::fromMSecsSinceEpoch(row.timeCreated), .writtenAt = row.lastActivity()};
    for (const Process &process : processes) {
        // The rows come with the latest activity first, so the first match is the most recently
        // active session among those created in this folder before the process began.
        const auto isLastBefore = [&] {
            const auto last = std::ranges::find_if(rows, [&](const OpencodeSessionRow &other) {
                return other.directory == process.cwd && other.timeCreated < process.startedAt.toMSecsSinceEpoch();
            });
            return last != rows.end() && last->id == row.id;
        };
        const bool continues = process.arguments.contains("--continue"_L1) || process.arguments.contains("-c"_L1);
        // Being named excludes being possible, so a process is listed at most once per session.
        if (process.arguments.contains(row.id) || (continues && isLastBefore()))
            conversation.named << process.pid;
        else if (row.directory == process.cwd && row.lastActivity() >= process.startedAt.addSecs(-1))
            conversation.possible << process.pid;
    }
    return conversation;
}

OpencodeScanner::Conversations OpencodeScanner::conversationsOf(const QList<CLIAgentProcess> &agents,
                                                                const ScanContext &scan)
{
    Conversations found;
    const auto processesByDatabase = opencodesAmong(agents, scan);
    if (processesByDatabase.isEmpty())
        return found;
    const auto titles = ShownConversation::titles(agents, scan);
    for (const auto &[database, processes] : processesByDatabase.asKeyValueRange()) {
        QList<OpencodeSessionRow> rows = rowsOf(scan, database);
        // Sub-agents run inside their parent's process, so they must not compete for an owner of
        // their own.
        rows.removeIf([](const OpencodeSessionRow &row) { return !row.parentId.isEmpty(); });
        QList<ConversationOwners::Conversation> conversations;
        for (const OpencodeSessionRow &row : std::as_const(rows))
            conversations << conversationOf(row, processes, rows);
        const auto logged = loggedSessions(processes, scan);
        QList<ConversationOwners::Agent> owners;
        for (const Process &process : processes)
            owners << ConversationOwners::Agent{
                process.pid, process.key, process.startedAt,
                toldBy(process, titles.value(process.pid), logged.value(process.pid), rows)};

        const ConversationOwners::Owners known = ConversationOwners::find(owners, conversations, scan.now, scan.caches);
        // Needs the id of one of these rows, which holds because the conversations were named
        // after them.
        const auto cardOf = [&](const QString &id) {
            const auto row = std::ranges::find(rows, id, &OpencodeSessionRow::id);
            return cardsOf(scan, database, {*row}, processes).constFirst();
        };
        for (const auto &[pid, id] : known.conversations.asKeyValueRange())
            found.byPid.insert(pid, cardOf(id));
        // An unclear session is still given the pid of one agent that may have it, but stays out
        // of byPid.
        for (const auto &[id, pid] : known.unclear.asKeyValueRange()) {
            found.unclear << cardOf(id);
            found.unclear.last().cliPid = pid;
        }
    }
    return found;
}

/// The process's card takes the id of its session, and so is merged with the card that the database gives.
static void addOpencodeSession(AgentSession &card, const AgentSession &session, const ScanContext &scan)
{
    // Must come before the id is replaced, as the record is looked up by the old one.
    scan.caches.closedCLISessions.forget(card.id); // the agent was seen before its first prompt, and has not closed
    card.id = session.id;
    card.model = session.model;
    card.status = session.status;
    card.recentMessages = session.recentMessages;
    // The later time wins, so that the merge can't make the agent look less recently active.
    card.lastActivity = std::max(card.lastActivity, session.lastActivity);
    card.transcriptPath = session.transcriptPath;
    // A session with only a placeholder title leaves the subtitle of the process's card alone.
    if (session.subtitle)
        card.subtitle = session.subtitle;
}

RunningCards OpencodeScanner::runningCards(LiveAgentKind kind, const QList<CLIAgentProcess> &all,
                                           const ScanContext &scan)
{
    // Gets the agents of all kinds; the filter by kind applies only to the cards below.
    const Conversations conversations = conversationsOf(all, scan);
    RunningCards running;
    for (const CLIAgentProcess &process : all) {
        if (process.kind != kind)
            continue;
        running.cards << CLIAgentSessions::processCard(process, scan);
        // An agent without a settled session keeps its plain process card.
        if (const auto session = conversations.byPid.constFind(process.pid); session != conversations.byPid.cend())
            addOpencodeSession(running.cards.last(), *session, scan);
    }
    // Sessions of unclear ownership are added only if they show a dialog, so that a question is
    // seen even when its window is uncertain.
    std::ranges::copy_if(conversations.unclear, std::back_inserter(running.cards), AgentReadinessPolicy::showsDialog);
    return running;
}

std::optional<QString> OpencodeScanner::cleanOpencodeTitle(const QString &title)
{
    QString trimmed = title.trimmed();
    // Compared by prefix, so "New session - 12" counts as a placeholder too.
    for (const QLatin1StringView placeholder : {"New session"_L1, "New chat"_L1, "Child session - "_L1}) {
        if (trimmed.startsWith(placeholder))
            return std::nullopt;
    }
    return trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
}
