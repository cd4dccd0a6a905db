#include "Sessions/Discovery/ProcessCache.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/LiveAgentKind.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QStringList interestingPathNeedles()
{
    QStringList needles = u"electron node python deno bun ruby pi-coding"_s.split(u' ');
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        for (const QString &path :
             QStringList(LiveAgentKinds::sessionSource(kind)) + LiveAgentKinds::pathSubstrings(kind)) {
            for (const QString &needle : {path.toLower(), Paths::lastComponent(path.toLower())}) {
                if (needle.size() > 2 && !Text::containsAny(needle, needles)) // else it would add nothing
                    needles << needle;
            }
        }
    }
    return needles;
}

ProcessCache::ProcessCache(const Processes &processes, const Clock &clock)
    : m_processes(processes), m_clock(clock), m_needles(interestingPathNeedles())
{
}

ProcessTable ProcessCache::processTable(Rebuild rebuild, ScanCounters &counters)
{
    const std::lock_guard lock(m_tableGuard);
    const Clock::Duration now = m_clock.elapsed();
    const bool mayReuse = m_table && rebuild == Rebuild::IfStale;
    if (mayReuse && now - m_table->builtAt < 5s) {
        ++counters.pathCacheReuse;
        return *m_table;
    }

    ProcessTable table = m_table.value_or(ProcessTable());
    table.pids = m_processes.all();
    std::ranges::sort(table.pids);
    table.builtAt = now;
    table.firstBuiltAt = table.firstBuiltAt.value_or(now);
    const bool arePathsFresh = mayReuse && now - m_lastFullPathRebuildAt < 120s;
    const bool hasReplaced = arePathsFresh && forgetReplaced(table, m_table->builtAt);
    for (const int pid : std::as_const(table.pids)) {
        if (m_table && !std::ranges::binary_search(std::as_const(m_table->pids), pid))
            table.firstSeenAt.insert(pid, now);
    }
    if (arePathsFresh && !hasReplaced && table.pids == m_table->pids && now - m_table->builtAt < 20s) {
        ++counters.pathFullSkip;
        ++counters.pathCacheReuse;
        table.interestingPids.removeIf([this](int pid) { return !m_processes.isAlive(pid); });
    } else {
        ++counters.pathRebuilds;
        const bool isIncremental = arePathsFresh && !table.pathByPid.isEmpty();
        forgetDead(table, counters);
        counters.pathNew = int(table.pids.size() - table.pathByPid.size());
        if (!isIncremental)
            forgetPaths(table);
        readNewPaths(table);
    }
    m_table = table;
    return table;
}

void ProcessCache::forgetDead(ProcessTable &table, ScanCounters &counters)
{
    const auto isDead = [&](int pid) { return !std::ranges::binary_search(std::as_const(table.pids), pid); };
    const auto isOfDead = [&](const auto &entry) { return isDead(entry.key()); };
    counters.pathDead = int(table.pathByPid.removeIf(isOfDead));
    table.interestingPids.removeIf(isDead);
    table.firstSeenAt.removeIf(isOfDead);
    table.environmentByPid.removeIf(isOfDead);
    const std::lock_guard lock(m_argsGuard);
    m_args.removeIf(isOfDead);
}

/// A process keeps its id when it runs another program. Shells do that, launchers, and whatever has just been started.
bool ProcessCache::forgetReplaced(ProcessTable &table, Clock::Duration formerTableAt)
{
    const auto isShell = [](QStringView path) {
        return Text::isAmong(path.sliced(path.lastIndexOf(u'/') + 1),
                             {u"sh", u"bash", u"dash", u"zsh", u"fish", u"ksh", u"tcsh", u"nu", u"env", u"busybox"});
    };
    QList<int> replaced;
    for (const auto &[pid, path] : std::as_const(table.pathByPid).asKeyValueRange()) {
        const bool isYoung = table.firstSeenAt.value(pid, -1ms) == formerTableAt;
        const bool mayChange = isShell(path) || table.interestingPids.contains(pid);
        if (std::ranges::binary_search(std::as_const(table.pids), pid)
            && (isYoung || (mayChange && m_processes.executable(pid).toLower() != path)))
            replaced << pid;
    }
    const std::lock_guard lock(m_argsGuard);
    for (const int pid : std::as_const(replaced)) {
        table.pathByPid.remove(pid);
        table.interestingPids.removeOne(pid);
        table.environmentByPid.remove(pid);
        m_args.remove(pid);
    }
    return !replaced.isEmpty();
}

void ProcessCache::forgetPaths(ProcessTable &table)
{
    table.pathByPid.clear();
    table.interestingPids.clear();
    table.environmentByPid.clear();
    m_lastFullPathRebuildAt = table.builtAt;
    const std::lock_guard lock(m_argsGuard);
    m_args.clear();
}

void ProcessCache::readNewPaths(ProcessTable &table) const
{
    for (const int pid : std::as_const(table.pids)) {
        if (table.pathByPid.contains(pid))
            continue;
        const QString path = m_processes.executable(pid).toLower();
        if (!path.isEmpty())
            table.pathByPid.insert(pid, path);
        if (!Text::containsAny(path, m_needles))
            continue;
        table.interestingPids << pid;
        if (const auto environment = AgentPlaces::environmentOf(pid, m_processes))
            table.environmentByPid.insert(pid, *environment);
    }
}

QStringList ProcessCache::cachedProcessArgs(int pid)
{
    std::unique_lock lock(m_argsGuard);
    if (const auto known = m_args.constFind(pid); known != m_args.cend())
        return *known;
    lock.unlock();
    const auto arguments = m_processes.arguments(pid);
    if (!arguments)
        return {};
    lock.lock();
    m_args.insert(pid, *arguments);
    return *arguments;
}
