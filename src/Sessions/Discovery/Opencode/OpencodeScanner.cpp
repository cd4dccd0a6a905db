/*
 * Turns rows of OpenCode's database into session cards, and finds the card that belongs to each
 * running process. One path starts from the databases and keeps the recent sessions. The other
 * starts from the processes, groups them by database, gathers evidence from the log, command
 * lines, window titles and shown messages, and lets TalkOwners::find decide. Both read through
 * rowsOf and build through cardsOf, so folders and status are worked out alike.
 */
#include "Sessions/Discovery/Opencode/OpencodeScanner.h"

#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/CLI/ShownTalk.h"
#include "Sessions/Discovery/CLI/TalkOwners.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Turn = OpencodeSessionRow::Turn;

namespace {

// What the matching needs of a CLIAgentProcess, with the start time filled in and the arguments
// already fetched.
struct Process
{
    int pid = 0;
    QString key;
    QString cwd;
    QDateTime startedAt;
    QStringList arguments;
};

} // namespace

// The result ends in a slash, so callers append a file name directly. An empty XDG_DATA_HOME
// counts as unset.
static QString dataFolder(const QString &home, const QProcessEnvironment &environment)
{
    const QString chosen = ProjectFolders::expandHomeEnv(environment.value(u"XDG_DATA_HOME"_s), home);
    return (chosen.isEmpty() ? home + "/.local/share"_L1 : chosen) + "/opencode/"_L1;
}

// An absolute OPENCODE_DB is taken as it is, and a relative one lies in the data folder: "work.db"
// becomes ~/.local/share/opencode/work.db when XDG_DATA_HOME is unset. Processes are grouped by
// this string, so it has to come out the same for the same environment.
QString OpencodeScanner::databasePath(const QString &home, const QProcessEnvironment &environment)
{
    const QString chosen = ProjectFolders::expandHomeEnv(environment.value(u"OPENCODE_DB"_s), home);
    if (chosen.startsWith(u'/'))
        return chosen;
    return dataFolder(home, environment) + (chosen.isEmpty() ? u"opencode.db"_s : chosen);
}

static QList<OpencodeSessionRow> rowsOf(const ScanContext &scan, const QString &database)
{
    QList<OpencodeSessionRow> rows =
        scan.caches.opencode.opencodeRows(database, scan.now, scan.isWary ? Force::Yes : Force::No);
    // A row without an id cannot name a card, and one without a folder cannot be matched to a
    // process.
    rows.removeIf([](const OpencodeSessionRow &row) { return row.id.isEmpty() || row.directory.isEmpty(); });
    // Folders are compared as plain strings with those of processes further on, so they are
    // brought up to date here, before anyone compares them.
    for (OpencodeSessionRow &row : rows)
        row.directory = scan.currentFolder(row.directory);
    return rows;
}

/// By the database that they use.
static QHash<QString, QList<Process>> opencodesAmong(const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    // Each process is asked for its own environment, since two of them may use different
    // databases. An entry comes into being only with its first process, so no list in the result
    // is empty.
    QHash<QString, QList<Process>> processes;
    for (const CLIAgentProcess &agent : agents) {
        if (agent.kind == LiveAgentKind::OpenCode)
            processes[OpencodeScanner::databasePath(scan.home, scan.environmentOf(agent.pid))].append(
                {agent.pid, agent.key, agent.cwd, agent.startedAt.value_or(AgentSession::distantPast()),
                 scan.cachedProcessArgs(agent.pid)});
    }
    return processes;
}

// Nothing in the row says that a tool is being held, so silence has to tell. After 5 seconds
// without activity a command counts as held, but a file tool does not until 8 have passed. A wary
// scan does not wait at all.
static bool holdsTool(const OpencodeSessionRow &row, const ScanContext &scan)
{
    if (row.turn != Turn::HoldsCommand && row.turn != Turn::HoldsFileTool)
        return false;
    // Writing a file waits for the language server's opinion.
    return scan.isWary || scan.age(row.lastActivity()) >= (row.turn == Turn::HoldsCommand ? 2s : 8s);
}

/// A sub-agent asks in the window of its parent.
static bool waitsForApproval(const OpencodeSessionRow &row, const QString &database, const ScanContext &scan)
{
    const auto isHeldChild = [&](const OpencodeSessionRow &other) {
        return other.parentId == row.id && holdsTool(other, scan);
    };
    // The children come from rowsOf and not from the caller's rows, which may be filtered or just
    // a single one. They are looked up only while the parent runs a tool.
    return holdsTool(row, scan)
        || (row.turn == Turn::RunsTool && std::ranges::any_of(rowsOf(scan, database), isHeldChild));
}

/// A process that was killed leaves its turn open for good.
static void showTurn(AgentSession &card, const OpencodeSessionRow &row, const QString &database,
                     const QList<Process> &processes, const ScanContext &scan)
{
    // A process that started after the last activity cannot have left this turn open. One second
    // of tolerance is given: with activity at 10:00:00, a start at 10:00:01 still counts and one
    // at 10:00:02 does not.
    const bool isAttended = std::ranges::any_of(processes, [&](const Process &process) {
        return (process.cwd == row.directory || process.arguments.contains(row.id))
            && process.startedAt.addSecs(-1) <= row.lastActivity();
    });
    // An open question outranks the running status, so the status is then left as it was.
    const bool asks = !card.recentMessages.isEmpty() && card.recentMessages.constLast().pendingBlockingTool;
    if (!isAttended) {
        Transcripts::withdrawQuestions(card);
    } else if (waitsForApproval(row, database, scan)) {
        // The id is made from the last activity, which does not move while the tool is held, so
        // later scans can give the same request the same id.
        card.recentMessages << SessionChatMessage{.id = Transcripts::idOfAsk(row.lastActivity()),
                                                  .text = u"Waiting for approval"_s,
                                                  .pendingBlockingTool = true};
    } else if (row.turn != Turn::Ended && !asks) {
        card.status = row.turn == Turn::Answers ? SessionAgentStatus::Processing : SessionAgentStatus::Running;
    }
}

static QList<AgentSession> cardsOf(const ScanContext &scan, const QString &database,
                                   const QList<OpencodeSessionRow> &rows, const QList<Process> &processes)
{
    // The messages run parallel to the rows, and the number of cards made so far serves as the
    // index. Each pass of the loop must therefore add exactly one card; skipping a row would shift
    // the messages of all later ones.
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
        // The same prefix as in the card's own id, so that the link matches the parent's card.
        if (!row.parentId.isEmpty())
            card.parentSessionId = "opencode:"_L1 + row.parentId;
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
        // Filtering comes before cardsOf, so no messages are read for sessions that would be
        // dropped anyway.
        rows.removeIf([&](const OpencodeSessionRow &row) {
            return !scan.isRecent(row.lastActivity()) || ProjectFolders::isAgentConfigCwd(row.directory, scan.home);
        });
        // If no running process uses this database, the list is empty and showTurn treats every
        // session as unattended.
        if (!rows.isEmpty())
            cards << cardsOf(scan, database, rows, opencodesAmong(CLIAgentProcess::all(scan), scan).value(database));
    }
    return CardWorthinessPolicy::filterIslandWorthy(cards, scan.home);
}

/// The sessions that each has worked on, as far as the log tells its runs apart: by their start, or by the session that
/// one is known to have had.
static QHash<int, QStringList> loggedSessions(const QList<Process> &processes, QList<OpencodeLog::Run> runs,
                                              DiscoveryCaches &caches)
{
    // Works in two passes. First, a process takes the one run that fits its folder and start and
    // contains its last known session. Then each run left over goes to a process only if no other
    // could have begun it. Two processes started at 12:00:00 and 12:00:30 in one folder both fit a
    // run begun at 12:00:40, so neither gets it; a run begun at 12:00:10 fits only the first.
    QHash<int, QStringList> sessions;
    const auto mayBeOf = [](const Process &process, const OpencodeLog::Run &run) {
        const qint64 delay = process.startedAt.msecsTo(run.begunAt);
        return run.directory == process.cwd && delay >= -1000 && delay <= 60'000;
    };
    for (const Process &process : processes) {
        const QString last = caches.talkMemory.lastOf(process.key).value_or(TalkStep()).talk;
        const auto isIts = [&](const OpencodeLog::Run &run) {
            return run.sessionIds.contains(last) && mayBeOf(process, run);
        };
        if (std::ranges::count_if(runs, isIts) == 1)
            sessions.insert(process.pid, runs.takeAt(std::ranges::find_if(runs, isIts) - runs.begin()).sessionIds);
    }
    // A copy, so that the second pass shuts out only processes settled in the first. One process
    // can still collect several runs there.
    const auto known = sessions;
    for (const OpencodeLog::Run &run : std::as_const(runs)) {
        QList<Process> possible = processes;
        possible.removeIf(
            [&](const Process &process) { return known.contains(process.pid) || !mayBeOf(process, run); });
        if (possible.size() == 1)
            sessions[possible[0].pid] << run.sessionIds;
    }
    return sessions;
}

static QList<ShownTalk::Talk> talksOf(const QList<OpencodeSessionRow> &rows, const QString &database,
                                      const ScanContext &scan)
{
    const auto messages = scan.caches.opencode.readOpencodeRecentMessages(database, rows);
    QList<ShownTalk::Talk> talks;
    for (const OpencodeSessionRow &row : rows)
        talks << ShownTalk::Talk{row.id, messages[talks.size()]};
    return talks;
}

static QHash<int, QString> shownBy(const QList<Process> &processes, const QList<CLIAgentProcess> &agents,
                                   const QString &database, const QList<OpencodeSessionRow> &rows,
                                   const ScanContext &scan)
{
    // Only the sessions of its own folder are considered for a process here.
    QHash<QString, QList<int>> neighbours;
    for (const Process &process : processes)
        neighbours[process.cwd] << process.pid;
    QHash<int, QString> shown;
    const auto titles = ShownTalk::titles(agents, scan);
    for (const auto &[folder, pids] : std::as_const(neighbours).asKeyValueRange()) {
        QList<OpencodeSessionRow> own = rows;
        own.removeIf([&](const OpencodeSessionRow &row) { return row.directory != folder; });
        QStringList ids;
        for (const OpencodeSessionRow &row : std::as_const(own))
            ids << row.id;
        // Sorted, the list does not change when the rows merely change their order.
        ids.sort();
        // The messages are passed as a function, so they are read only if they are called for.
        shown.insert(ShownTalk::now(pids, agents, scan, ids, [&] { return talksOf(own, database, scan); }));
        for (const int pid : pids) {
            const QDateTime startedAt = std::ranges::find(processes, pid, &Process::pid)->startedAt;
            // So its window is called without a session, and until that has a title of its own.
            const bool isUntitled = titles.value(pid) == "OpenCode"_L1;
            // The title "OC | Fix login" is looked up as "Fix login" and counts only if exactly
            // one session is called so. For an untitled window, sessions active since its start
            // that still lack a real title are gathered instead. If there are none, an empty id is
            // entered, meaning that no session is shown; if there are some, the title decides
            // nothing. What is entered here replaces the finding of ShownTalk::now.
            QStringList called;
            for (const OpencodeSessionRow &row : std::as_const(own)) {
                if (isUntitled ? row.lastActivity() >= startedAt && !OpencodeScanner::cleanOpencodeTitle(row.title)
                               : ShownTalk::isCalled(row.title, titles.value(pid).section("OC | "_L1, 1)))
                    called << row.id;
            }
            if (isUntitled ? called.isEmpty() : called.size() == 1)
                shown.insert(pid, called.value(0));
        }
    }
    return shown;
}

static TalkOwners::Talk talkOf(const OpencodeSessionRow &row, const QList<Process> &processes,
                               const QHash<int, QStringList> &logged, const QList<OpencodeSessionRow> &rows)
{
    TalkOwners::Talk talk{.name = row.id,
                          .begunAt = QDateTime::fromMSecsSinceEpoch(row.timeCreated),
                          .usedAt = QDateTime::fromMSecsSinceEpoch(std::max(row.timeCreated, row.timePrompted)),
                          .writtenAt = row.lastActivity()};
    // Evidence comes in two strengths: a process is named if its arguments or its log run point to
    // this session, and merely possible if it shares the folder.
    for (const Process &process : processes) {
        // The session that --continue would open: the first row in the folder created before the
        // process began. With rows created at 12:05, 11:00 and 9:00 and a start at 12:00, that is
        // the one of 11:00. This relies on the rows coming newest first.
        const auto isLastBefore = [&] {
            const auto last = std::ranges::find_if(rows, [&](const OpencodeSessionRow &other) {
                return other.directory == process.cwd && other.timeCreated < process.startedAt.toMSecsSinceEpoch();
            });
            return last != rows.end() && last->id == row.id;
        };
        const bool continues = process.arguments.contains("--continue"_L1) || process.arguments.contains("-c"_L1);
        const bool isOpened = process.arguments.contains(row.id) || (continues && isLastBefore());
        // Opening a session counts as using it, even before anything new is asked in it.
        if (isOpened)
            talk.usedAt = std::max(talk.usedAt, process.startedAt);
        if (isOpened || logged.value(process.pid).contains(row.id))
            talk.named << process.pid;
        if (isOpened || row.directory == process.cwd)
            talk.possible << process.pid;
    }
    return talk;
}

QHash<int, AgentSession> OpencodeScanner::sessionsOf(const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    QHash<int, AgentSession> sessions;
    const auto processesByDatabase = opencodesAmong(agents, scan);
    for (const auto &[database, processes] : processesByDatabase.asKeyValueRange()) {
        QSet<QString> folders;
        QList<TalkOwners::Agent> owners;
        for (const Process &process : processes) {
            folders << process.cwd;
            owners << TalkOwners::Agent{process.pid, process.key, process.startedAt,
                                        scan.terminals.untouchedSince({process.pid})};
        }
        const QString logs =
            dataFolder(scan.home, scan.environmentOf(processes.constFirst().pid)) + "log/opencode.log"_L1;
        // The log is needed only to tell apart processes that share a folder. Three processes in
        // two folders give 2 against 3, so it is read; with a folder for each, the runs stay
        // empty.
        const auto runs = folders.size() == processes.size() ? QList<OpencodeLog::Run>()
                                                             : scan.caches.opencodeRuns.get(logs, OpencodeLog::runs);
        const QHash<int, QStringList> logged = loggedSessions(processes, runs, scan.caches);

        QList<OpencodeSessionRow> rows = rowsOf(scan, database);
        // A child session runs inside its parent's window, so it is not offered as the session of
        // a process.
        rows.removeIf([](const OpencodeSessionRow &row) { return !row.parentId.isEmpty(); });
        QList<TalkOwners::Talk> talks;
        for (const OpencodeSessionRow &row : std::as_const(rows))
            talks << talkOf(row, processes, logged, rows);
        const auto shown = shownBy(processes, agents, database, rows, scan);
        const auto found = TalkOwners::find(owners, talks, shown, scan.caches);
        for (const auto &[pid, id] : found.asKeyValueRange()) {
            // An id that matches no row, such as an empty one, leaves the process without a
            // session. One row gives one card, so there is a first to take.
            if (const auto row = std::ranges::find(rows, id, &OpencodeSessionRow::id); row != rows.end())
                sessions.insert(pid, cardsOf(scan, database, {*row}, processes).constFirst());
        }
    }
    return sessions;
}

// Placeholders are matched by their beginning, so whatever follows them does not matter: "New
// session - 5" gives none. An empty or blank title gives none too. shownBy relies on this to
// recognise sessions that are still untitled.
std::optional<QString> OpencodeScanner::cleanOpencodeTitle(const QString &title)
{
    QString trimmed = title.trimmed();
    for (const QLatin1StringView placeholder : {"New session"_L1, "New chat"_L1, "Child session - "_L1}) {
        if (trimmed.startsWith(placeholder))
            return std::nullopt;
    }
    return trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
}
