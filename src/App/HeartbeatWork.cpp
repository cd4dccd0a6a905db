/*
 * Passes the heartbeat's periodic work on to the app's states and shared services. It keeps no
 * results itself; isQuiet() and lastScan() report what those already know.
 */
#include "App/HeartbeatWork.h"

#include "App/Sessions/IslandHotBriefCache.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandState.h"
#include "App/Quotas/QuotaState.h"
#include "App/Sessions/SessionsState.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "System/LocalStackService.h"
#include "System/SystemResourceMonitor.h"

using namespace std::chrono_literals;

bool HeartbeatWork::isQuiet() const
{
    // Quiet needs both: a collapsed island and no agent that is thinking.
    return !m_app.island()->isExpanded() && m_app.sessions()->activeThinkingAgentIDs().isEmpty();
}

void HeartbeatWork::refreshLiveAgentStatuses()
{
    m_app.sessions()->refreshLiveAgentStatuses();
}

void HeartbeatWork::sampleResources()
{
    SystemResourceMonitor::shared().sampleNow(Force::No);
}

QCoro::Task<> HeartbeatWork::refreshHealth()
{
    // The task is handed on rather than awaited, so the caller decides whether to wait for it.
    return m_app.brain()->refreshHealth();
}

QCoro::Task<> HeartbeatWork::refreshLocalStack()
{
    return LocalStackService::shared().refreshAll();
}

void HeartbeatWork::refreshSessions()
{
    m_app.sessions()->refreshSessions();
}

HeartbeatWork::Scan HeartbeatWork::lastScan() const
{
    const SessionDiscovery::ScanMetrics metrics = SessionDiscovery::shared().lastScanMetrics();
    // The scan's milliseconds become a duration of the clock's own type here.
    return {.duration = Clock::Duration(metrics.durationMs), .resultCount = metrics.resultCount};
}

void HeartbeatWork::refreshHotBrief()
{
    // Skipped without sessions; otherwise the cache is given an age of 28 seconds to judge
    // staleness by.
    if (!m_app.sessions()->agentSessions().isEmpty())
        m_app.sessions()->hotBriefCache().refreshIfStale(28s, u"heartbeat");
}

void HeartbeatWork::refreshQuotas()
{
    m_app.quotas()->refreshProviderQuotasIfStale(Force::No);
}

void HeartbeatWork::refreshHealthStrip()
{
    m_app.health()->refreshHealthStrip();
}
