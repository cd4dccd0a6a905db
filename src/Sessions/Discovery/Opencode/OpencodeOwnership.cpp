/*
 * Matches running processes to the sessions they work on, weighing log runs, session times and
 * command lines. Child sessions are dropped first, then each process is paired with at most one
 * log run, and then a list of rules is applied to all processes, strongest rule first. Every match
 * takes its row out of the list, so a weaker rule can only hand out what the stronger ones left.
 */
#include "Sessions/Discovery/Opencode/OpencodeOwnership.h"

#include <ranges>

using namespace Qt::StringLiterals;
using OpencodeOwnership::Process;
using Row = OpencodeSessionRow;

/// The sessions that each has worked on, for those whose run is in the log.
static QHash<int, QStringList> loggedSessions(const QList<Process> &oldestFirst, QList<OpencodeLog::Run> runs)
{
    QHash<int, QStringList> sessions;
    for (const Process &process : oldestFirst) {
        // A process started at 12:00:00 can take a run begun at 12:00:45, but not one begun at
        // 12:01:00. A taken run leaves the list, so a second process in the same folder has to
        // find another.
        const auto own = std::ranges::find_if(runs, [&](const OpencodeLog::Run &run) {
            const qint64 delay = process.startedAt.msecsTo(run.begunAt);
            return run.directory == process.cwd && delay > -1000 && delay < 60'000;
        });
        if (own != runs.end())
            sessions.insert(process.pid, runs.takeAt(own - runs.begin()).sessionIds);
    }
    return sessions;
}

QHash<int, Row> OpencodeOwnership::assign(QList<Process> processes, QList<Row> rows, QList<OpencodeLog::Run> runs)
{
    rows.removeIf([](const Row &row) { return !row.parentId.isEmpty(); });
    std::ranges::sort(processes, {}, [](const Process &process) { return std::pair(process.startedAt, process.pid); });
    const QHash<int, QStringList> logged = loggedSessions(processes, std::move(runs));

    // A process whose run is in the log is never guessed at.
    const auto isGuessedSince = [&](const Process &process, const Row &row, qint64 time) {
        return !logged.contains(process.pid) && row.directory == process.cwd
            && time >= process.startedAt.toMSecsSinceEpoch() - 1000;
    };
    const std::function<bool(const Process &, const Row &)> surestFirst[] = {
        [&](const Process &process, const Row &row) { return logged.value(process.pid).contains(row.id); },
        [&](const Process &process, const Row &row) { return isGuessedSince(process, row, row.timeCreated); },
        [](const Process &process, const Row &row) { return process.arguments.contains(row.id); },
        [&](const Process &process, const Row &row) { return isGuessedSince(process, row, row.timeUpdated); },
        [](const Process &process, const Row &row) {
            return row.directory == process.cwd
                && (process.arguments.contains("--continue"_L1) || process.arguments.contains("-c"_L1));
        },
    };
    QHash<int, Row> assigned;
    for (const auto &belongs : surestFirst) {
        // The newest process chooses first. With starts at 10:00 and 11:00 and sessions created at
        // 10:05 and 11:05, the later process takes 11:05 and leaves 10:05 to the earlier, which
        // would otherwise have taken 11:05 itself.
        for (const Process &process : std::as_const(processes) | std::views::reverse) {
            const auto row = std::ranges::find_if(rows, [&](const Row &row) { return belongs(process, row); });
            if (row != rows.end() && !assigned.contains(process.pid))
                assigned.insert(process.pid, rows.takeAt(row - rows.begin()));
        }
    }
    return assigned;
}
