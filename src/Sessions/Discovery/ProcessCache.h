#pragma once

#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/Processes.h"
#include "Sessions/Discovery/ScanCounters.h"

#include <QHash>
#include <QProcessEnvironment>

#include <mutex>

/// The processes of the machine at one moment.
struct ProcessTable
{
    QList<int> pids; ///< ascending
    QHash<int, QString> pathByPid; ///< in lower case; without those that can't be read
    QHash<int, Clock::Duration> firstSeenAt; ///< of those that have come since the first table
    std::optional<Clock::Duration> firstBuiltAt;
    Clock::Duration builtAt{};
    QList<int> interestingPids; ///< may be agents, or run one
    QHash<int, QProcessEnvironment> environmentByPid; ///< of interesting ones: what names the places of agents' files
};

/// For most processes, reads only once what they run. Safe from any thread.
///
/// There are hundreds, and they are asked for every few seconds. A table serves for five seconds. Then the ids are
/// listed anew, and read is what a new one runs, and one that may have begun another program: a shell, an agent, or one
/// that had just started. All are read again every two minutes, and if the table is `Forced`.
class ProcessCache
{
public:
    enum class Rebuild { IfStale, Forced };

    ProcessCache(const Processes &processes, const Clock &clock);

    ProcessTable processTable(Rebuild rebuild, ScanCounters &counters);
    /// Empty if they can't be read.
    QStringList cachedProcessArgs(int pid);

    const Processes &processes() const { return m_processes; }

private:
    void forgetDead(ProcessTable &table, ScanCounters &counters);
    void forgetPaths(ProcessTable &table);
    bool forgetReplaced(ProcessTable &table, Clock::Duration formerTableAt);
    void readNewPaths(ProcessTable &table) const;

    const Processes &m_processes;
    const Clock &m_clock;
    const QStringList m_needles;

    std::mutex m_tableGuard; // held while a table is built: a scan beside it would only do the same work
    std::optional<ProcessTable> m_table;
    Clock::Duration m_lastFullPathRebuildAt{};

    std::mutex m_argsGuard;
    QHash<int, QStringList> m_args;
};
