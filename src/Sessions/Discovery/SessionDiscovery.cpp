#include "Sessions/Discovery/SessionDiscovery.h"

#include "Platform/Children/SharedEnvironment.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/SessionCardDeduplication.h"
#include "Sessions/Discovery/SessionMergePolicy.h"
#include "Sessions/Hosts/CursorCloudAgentClient.h"
#include "Sessions/Hosts/HerdrHost.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/WorkOrder.h"

#include <QtConcurrentRun>

using namespace Qt::StringLiterals;

using Scanner = AgentDriver::Scanner;

/// Each once. Where two scanners report one session, the card of the earlier is the base.
static const QList<Scanner> &scanners()
{
    static const auto &all = *new QList<Scanner>([] {
        QList<Scanner> scanners;
        for (const LiveAgentKind kind : LiveAgentKinds::supported) {
            for (const Scanner scanner : AgentDriver::of(kind).scanners) {
                if (scanner && !scanners.contains(scanner))
                    scanners << scanner;
            }
        }
        scanners << [](const ScanContext &scan) { return HerdrHost::scan(scan.environment, scan.home, scan.now); };
        scanners << [](const ScanContext &) { return CursorCloudAgentClient::shared().cachedSessions(); };
        return scanners;
    }());
    return all;
}

/// The scanners of Cursor and Claude, which come first, have about as much to do as the rest.
static constexpr qsizetype firstHalf = 3;

static QList<AgentSession> collectInTurn(const ScanContext &context, const QList<Scanner> &chosen)
{
    QList<AgentSession> cards;
    for (const Scanner scanner : chosen)
        cards << scanner(context);
    return cards;
}

static QList<AgentSession> collectInHalves(const ScanContext &context, QThreadPool &pool)
{
    const auto earlier =
        QtConcurrent::run(&pool, [&context] { return collectInTurn(context, scanners().first(firstHalf)); });
    const QList<AgentSession> later = collectInTurn(context, scanners().sliced(firstHalf));
    return earlier.result() + later;
}

SessionDiscovery &SessionDiscovery::shared()
{
    return Platform::current().shared<SessionDiscovery>();
}

SessionDiscovery::SessionDiscovery() : SessionDiscovery(Platform::current(), QProcessEnvironment::systemEnvironment())
{
}

SessionDiscovery::SessionDiscovery(const Platform &platform, QProcessEnvironment environment)
    : m_platform(platform),
      m_environment(sharedEnvironment(std::move(environment))),
      m_processCache(*platform.processes, *platform.clock)
{
    m_pool.setMaxThreadCount(int(scanners().size()));
}

QList<AgentSession> SessionDiscovery::scan(ScanScope scope, Force forceProcessTable)
{
    const Clock::Duration started = m_platform.clock->elapsed();
    const auto rebuild =
        forceProcessTable == Force::Yes ? ProcessCache::Rebuild::Forced : ProcessCache::Rebuild::IfStale;
    const ScanContext context(m_platform, m_environment, m_processCache, m_caches, scope, rebuild);
    const QList<AgentSession> cards = finalizeScan(collect(context, forceProcessTable), context);
    recordScanMetrics(context, cards.size(), m_platform.clock->elapsed() - started);
    return cards;
}

QList<AgentSession> SessionDiscovery::runningNow(LiveAgentKind kind)
{
    if (kind == LiveAgentKind::Cursor)
        return scan(ScanScope::Live);
    ScanContext context(m_platform, m_environment, m_processCache, m_caches, ScanScope::Live,
                        ProcessCache::Rebuild::Forced);
    context.isWary = true;
    return AgentDriver::of(kind).running(context);
}

SessionDiscovery::Glance SessionDiscovery::glance()
{
    const ScanContext context(m_platform, m_environment, m_processCache, m_caches, ScanScope::Live);
    Glance glance{CLIAgentSessions::runningCards(context)};
    QList<Scanner> done{CLIAgentSessions::runningCards};
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        const QString &tool = LiveAgentKinds::sessionSource(kind);
        const Scanner running = AgentDriver::of(kind).running;
        if (done.contains(running) || context.findPids({tool}, {tool}).isEmpty())
            continue;
        done << running;
        glance.cards << running(context);
        glance.seesAgent = true;
    }
    glance.seesAgent |= !glance.cards.isEmpty();
    return glance;
}

QList<AgentSession> SessionDiscovery::collect(const ScanContext &context, Force force)
{
    // A routine scan finds nearly all in the caches: waking a thread for each scanner would be most of its cost.
    // A lookup checks many more files, and is rare enough to wake one.
    const bool isLive = context.scope == ScanScope::Live;
    const bool isRepeated = isLive ? lastScanMetrics().scope.has_value() : m_hasLookedUp.exchange(true);
    if (isRepeated && force == Force::No)
        return isLive ? collectInTurn(context, scanners()) : collectInHalves(context, m_pool);

    std::vector<QFuture<QList<AgentSession>>> buckets;
    for (const Scanner scanner : scanners())
        buckets.push_back(QtConcurrent::run(&m_pool, [scanner, &context] { return scanner(context); }));
    QList<AgentSession> cards;
    for (const auto &bucket : buckets)
        cards << bucket.result();
    return cards;
}

QList<AgentSession> SessionDiscovery::finalizeScan(QList<AgentSession> cards, const ScanContext &context)
{
    cards = T3CodeDiscovery::discoverAndMerge(SessionMergePolicy::mergeById(cards, context.home), context);
    if (context.scope == ScanScope::Live)
        cards = SessionCardDeduplication::recentCards(std::move(cards), context.home);
    cards = SessionOrder::newestFirst(HerdrHost::suppressDuplicateCLICards(std::move(cards), context.home));
    cards = cards.mid(0, ScanScopes::cardCap(context.scope));
    for (AgentSession &card : cards) {
        if (const auto project = context.projectOfFolder(card.cwd); card.projectName == project.name)
            card.projectFolder = project.folder;
    }
    std::ranges::for_each(cards, WorkOrder::shorten);
    return m_tagger.tagVelmoraBotOwnership(std::move(cards), context);
}

void SessionDiscovery::recordScanMetrics(const ScanContext &context, qsizetype resultCount,
                                         std::chrono::milliseconds duration)
{
    const ScanCounters &counters = context.counters;
    const ScanMetrics metrics{.scope = context.scope,
                              .durationMs = int(duration.count()),
                              .pidCount = int(context.table.pids.size()),
                              .resultCount = int(resultCount),
                              .at = m_platform.clock->now()};
    const int candidates = int(context.candidatePids().size());
    log(u"[SessionDiscovery] scope=%1"_s.arg(ScanScopes::word(context.scope))
        + QString::asprintf(" ms=%d pids=%d interesting=%d skipped=%d cacheReuse=%d pathRebuilds=%d fullSkip=%d new=%d"
                            " dead=%d sessions=%d pathHits=%d argScans=%d ps=0",
                            metrics.durationMs, metrics.pidCount, candidates, metrics.pidCount - candidates,
                            counters.pathCacheReuse, counters.pathRebuilds, counters.pathFullSkip, counters.pathNew,
                            counters.pathDead, metrics.resultCount, counters.pathOnly.load(), counters.argScan.load()));
    const std::lock_guard lock(m_guard);
    m_lastScanMetrics = metrics;
}

SessionDiscovery::ScanMetrics SessionDiscovery::lastScanMetrics() const
{
    const std::lock_guard lock(m_guard);
    return m_lastScanMetrics;
}
