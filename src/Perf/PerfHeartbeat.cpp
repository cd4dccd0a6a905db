#include "Perf/PerfHeartbeat.h"

#include "Platform/Log.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void PerfHeartbeat::start()
{
    if (m_timer.isWaiting())
        return;
    m_work.sampleResources();
    m_work.refreshSessions();
    scheduleTick();
    log(u"[Perf] heartbeat started (1 Hz phased)");
}

void PerfHeartbeat::scheduleTick()
{
    m_timer.start(m_clock, 1s, [this] {
        scheduleTick();
        tick();
    });
}

void PerfHeartbeat::tick()
{
    const quint64 n = m_beat++;
    if (n % 2 == 1)
        m_work.refreshLiveAgentStatuses();
    if (n % 3 == 2)
        m_work.sampleResources();
    if (n % 15 == 0)
        fire(m_health);
    if (n % 20 == 2)
        fire(m_stack);
    if (n % 25 == 4)
        fireDiscovery();
    if (n % 45 == 6)
        m_work.refreshHotBrief();
    if (n % 90 == 10)
        m_work.refreshQuotas();
}

void PerfHeartbeat::fire(SlowPhase &phase)
{
    if (std::exchange(phase.isInFlight, true))
        return;
    const Clock::Duration begin = m_clock.elapsed();
    QCoro::connect((m_work.*phase.run)(), this, [this, &phase, begin] {
        log(u"[Perf] beat=%1 phase=%2 ms=%3"_s.arg(m_beat).arg(phase.name).arg((m_clock.elapsed() - begin).count()));
        phase.isInFlight = false;
    });
}

void PerfHeartbeat::fireDiscovery()
{
    if (m_discoveryLockout.isWaiting())
        return;
    const Clock::Duration begin = m_clock.elapsed();
    const auto lockout = std::clamp<Clock::Duration>(m_work.lastScan().duration + 800ms, 1500ms, 8s);
    m_work.refreshSessions();
    m_discoveryLockout.start(m_clock, lockout, [this, begin, lockout] {
        const Work::Scan scan = m_work.lastScan();
        log(u"[Perf] beat=%1 phase=discovery mode=async-kick lockout=%2s kickMs=%3 lastScanMs=%4 sessions=%5"_s
                .arg(m_beat)
                .arg(std::chrono::duration<double>(lockout).count(), 0, 'f', 2)
                .arg((m_clock.elapsed() - begin).count())
                .arg(scan.duration.count())
                .arg(scan.resultCount));
    });
}
