#include "Sessions/Discovery/Opencode/OpencodeScanner.h"

#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/CLI/ShownTalk.h"
#include "Sessions/Discovery/Opencode/OpencodeOwnership.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Turn = OpencodeSessionRow::Turn;

static QString dataFolder(const ScanContext &scan, const QProcessEnvironment &environment)
{
    return scan.toolFolder(u"XDG_DATA_HOME"_s, u"/.local/share"_s, environment) + "/opencode/"_L1;
}

static QString opencodeDBPath(const ScanContext &scan, const QProcessEnvironment &environment)
{
    const QString chosen = ProjectFolders::expandHomeEnv(environment.value(u"OPENCODE_DB"_s), scan.home);
    if (chosen.startsWith(u'/'))
        return chosen;
    return dataFolder(scan, environment) + (chosen.isEmpty() ? u"opencode.db"_s : chosen);
}

static QList<OpencodeSessionRow> rowsOf(const ScanContext &scan, const QString &database)
{
    QList<OpencodeSessionRow> rows =
        scan.caches.opencode.opencodeRows(database, scan.now, scan.isWary ? Force::Yes : Force::No);
    rows.removeIf([](const OpencodeSessionRow &row) { return row.id.isEmpty() || row.directory.isEmpty(); });
    for (OpencodeSessionRow &row : rows)
        row.directory = scan.currentFolder(row.directory);
    return rows;
}

/// By the database that they use.
static QHash<QString, QList<OpencodeOwnership::Process>> opencodesAmong(const QList<CLIAgentProcess> &agents,
                                                                        const ScanContext &scan)
{
    QHash<QString, QList<OpencodeOwnership::Process>> processes;
    for (const CLIAgentProcess &agent : agents) {
        if (agent.kind == LiveAgentKind::OpenCode)
            processes[opencodeDBPath(scan, scan.environmentOf(agent.pid))].append(
                {agent.pid, agent.cwd, agent.startedAt.value_or(AgentSession::distantPast()),
                 scan.cachedProcessArgs(agent.pid)});
    }
    return processes;
}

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
    return holdsTool(row, scan)
        || (row.turn == Turn::RunsTool && std::ranges::any_of(rowsOf(scan, database), isHeldChild));
}

/// A process that was killed leaves its turn open for good.
static void showTurn(AgentSession &card, const OpencodeSessionRow &row, const QString &database,
                     const QList<OpencodeOwnership::Process> &processes, const ScanContext &scan)
{
    const bool isAttended = std::ranges::any_of(processes, [&](const OpencodeOwnership::Process &process) {
        return (process.cwd == row.directory || process.arguments.contains(row.id))
            && process.startedAt.addSecs(-1) <= row.lastActivity();
    });
    const bool asks = !card.recentMessages.isEmpty() && card.recentMessages.constLast().pendingBlockingTool;
    if (!isAttended) {
        Transcripts::withdrawQuestions(card);
    } else if (waitsForApproval(row, database, scan)) {
        card.recentMessages << SessionChatMessage{.id = Transcripts::idOfAsk(row.lastActivity()),
                                                  .text = u"Waiting for approval"_s,
                                                  .pendingBlockingTool = true};
    } else if (row.turn != Turn::Ended && !asks) {
        card.status = row.turn == Turn::Answers ? SessionAgentStatus::Processing : SessionAgentStatus::Running;
    }
}

static QList<AgentSession> cardsOf(const ScanContext &scan, const QString &database,
                                   const QList<OpencodeSessionRow> &rows,
                                   const QList<OpencodeOwnership::Process> &processes)
{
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
        showTurn(card, row, database, processes, scan);
        scan.readBranch(card);
        cards << card;
    }
    return cards;
}

QList<AgentSession> OpencodeScanner::findOpencodeSessionsFromDB(const ScanContext &scan)
{
    QList<AgentSession> cards;
    for (const QString &database : scan.places(std::bind_front(opencodeDBPath, std::cref(scan)))) {
        QList<OpencodeSessionRow> rows = rowsOf(scan, database);
        rows.removeIf([&](const OpencodeSessionRow &row) {
            return !scan.isRecent(row.lastActivity()) || ProjectFolders::isAgentConfigCwd(row.directory, scan.home);
        });
        if (!rows.isEmpty())
            cards << cardsOf(scan, database, rows, opencodesAmong(CLIAgentProcess::all(scan), scan).value(database));
    }
    return CardWorthinessPolicy::filterIslandWorthy(cards, scan.home);
}

static QList<ShownTalk::Talk> talksOf(const QList<OpencodeSessionRow> &rows, const QString &database,
                                      const ScanContext &scan)
{
    const auto messages = scan.caches.opencode.readOpencodeRecentMessages(database, rows);
    QList<ShownTalk::Talk> talks;
    for (const OpencodeSessionRow &row : rows) {
        const auto at = row.timePrompted > 0 ? QDateTime::fromMSecsSinceEpoch(row.timePrompted) : QDateTime();
        talks << ShownTalk::Talk{row.id, messages[talks.size()], at};
    }
    return talks;
}

/// Of several in one folder, those whose screens tell which session they have.
static QHash<int, OpencodeSessionRow> shownByNeighbours(const QList<OpencodeOwnership::Process> &processes,
                                                        const QList<CLIAgentProcess> &agents, const QString &database,
                                                        const QList<OpencodeSessionRow> &rows, const ScanContext &scan)
{
    QHash<QString, QList<int>> neighbours;
    QHash<QString, QDateTime> since;
    for (const OpencodeOwnership::Process &process : processes) {
        neighbours[process.cwd] << process.pid;
        since[process.cwd] = std::min(since.value(process.cwd, process.startedAt), process.startedAt);
    }
    QHash<int, OpencodeSessionRow> assigned;
    for (const auto &[folder, pids] : std::as_const(neighbours).asKeyValueRange()) {
        QMap<QString, OpencodeSessionRow> possible;
        for (const OpencodeSessionRow &row : rows) {
            if (row.parentId.isEmpty() && row.directory == folder && row.lastActivity() >= since[folder])
                possible.insert(row.id, row);
        }
        const auto talks = [&] { return talksOf(possible.values(), database, scan); };
        const auto shown = ShownTalk::ofNeighbours(pids, agents, scan, possible.keys(), talks);
        for (const auto &[pid, id] : shown.asKeyValueRange())
            assigned.insert(pid, possible.value(id));
    }
    return assigned;
}

/// At "/new" and "/sessions" OpenCode changes nothing in its database.
static void followScreens(QHash<int, OpencodeSessionRow> &assigned, const QList<CLIAgentProcess> &agents,
                          const QString &database, const QList<OpencodeSessionRow> &rows, const ScanContext &scan)
{
    const QHash<int, OpencodeSessionRow> last = assigned;
    for (const auto &[pid, row] : last.asKeyValueRange()) {
        const auto isOthers = [&](const OpencodeSessionRow &other) {
            const auto isIt = [&](const OpencodeSessionRow &shown) { return shown.id == other.id; };
            return !other.parentId.isEmpty() || other.directory != row.directory || std::ranges::any_of(assigned, isIt);
        };
        const auto talks = [&] {
            QList<OpencodeSessionRow> possible = rows;
            possible.removeIf(isOthers);
            possible.prepend(row);
            return talksOf(possible, database, scan);
        };
        const auto shown = ShownTalk::of(pid, agents, row.lastActivity(), scan, talks);
        if (!shown || *shown == row.id)
            continue;
        assigned.remove(pid);
        if (const auto other = std::ranges::find(rows, *shown, &OpencodeSessionRow::id); other != rows.end())
            assigned.insert(pid, *other);
    }
}

QHash<int, AgentSession> OpencodeScanner::sessionsOf(const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    QHash<int, AgentSession> sessions;
    const auto processesByDatabase = opencodesAmong(agents, scan);
    for (const auto &[database, processes] : processesByDatabase.asKeyValueRange()) {
        QSet<QString> folders;
        for (const OpencodeOwnership::Process &process : processes)
            folders << process.cwd;
        const QString logs = dataFolder(scan, scan.environmentOf(processes.constFirst().pid)) + "log/opencode.log"_L1;
        auto runs = folders.size() == processes.size() ? QList<OpencodeLog::Run>()
                                                       : scan.caches.opencodeRuns.get(logs, OpencodeLog::runs);

        const QList<OpencodeSessionRow> all = rowsOf(scan, database);
        auto rows = shownByNeighbours(processes, agents, database, all, scan);
        QList<OpencodeOwnership::Process> others = processes;
        QList<OpencodeSessionRow> free = all;
        others.removeIf([&](const OpencodeOwnership::Process &process) { return rows.contains(process.pid); });
        for (const OpencodeSessionRow &row : std::as_const(rows)) {
            free.removeIf([&](const OpencodeSessionRow &other) { return other.id == row.id; });
            runs.removeIf([&](const OpencodeLog::Run &run) { return run.sessionIds.contains(row.id); });
        }
        rows.insert(OpencodeOwnership::assign(others, free, runs));
        followScreens(rows, agents, database, all, scan);
        for (const auto &[pid, row] : std::as_const(rows).asKeyValueRange())
            sessions.insert(pid, cardsOf(scan, database, {row}, processes).constFirst());
    }
    return sessions;
}

std::optional<QString> OpencodeScanner::cleanOpencodeTitle(const QString &title)
{
    QString trimmed = title.trimmed();
    for (const QLatin1StringView placeholder : {"New session"_L1, "New chat"_L1, "Child session - "_L1}) {
        if (trimmed.startsWith(placeholder))
            return std::nullopt;
    }
    return trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
}
