/*
 * Runs the recurring refreshes from one timer that counts in seconds. `scheduleTick` looks ahead
 * for the next tick with work and sleeps until then, and `tick` runs what fell due since the last
 * one. Slow work goes through `fire` or `fireDiscovery`, which drop a run that follows too
 * closely.
 */
#include "Perf/PerfHeartbeat.h"

#include "Platform/Log.h"

#include <ranges>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// `first` must stay below `every`, or the phase would never be due: `tick % 15 == 0` holds at 0,
// 15 and 30, `tick % 12 == 11` at 11 and 23.
const std::array<PerfHeartbeat::Phase, 8> PerfHeartbeat::phases{{
    {.every = 2, .first = 1, .run = [](PerfHeartbeat &self) { self.m_work.refreshLiveAgentStatuses(); }},
    {.every = 3, .first = 2, .run = [](PerfHeartbeat &self) { self.m_work.sampleResources(); }, .isForViewers = true},
    {.every = 15, .first = 0, .run = [](PerfHeartbeat &self) { self.fire(self.m_health); }},
    {.every = 20, .first = 2, .run = [](PerfHeartbeat &self) { self.fire(self.m_stack); }},
    {.every = 25, .first = 4, .run = [](PerfHeartbeat &self) { self.fireDiscovery(); }},
    {.every = 45, .first = 6, .run = [](PerfHeartbeat &self) { self.m_work.refreshHotBrief(); }},
    {.every = 90, .first = 10, .run = [](PerfHeartbeat &self) { self.m_work.refreshQuotas(); }},
    {.every = 12, .first = 11, .run = [](PerfHeartbeat &self) { self.m_work.refreshHealthStrip(); }},
}};

void PerfHeartbeat::start()
{
    if (m_timer.isWaiting())
        return;
    m_work.sampleResources();
    m_work.refreshSessions();
    scheduleTick();
    log(u"[Perf] heartbeat started (1 Hz phased)");
}

/// Ticks without work are slept through.
void PerfHeartbeat::scheduleTick()
{
    // With `m_beat` at 8 and all quiet, tick 8 has only work for viewers, so the timer waits 9 - 8
    // + 1 = 2 seconds for tick 9. The first phase is due at each odd tick, which ends the search.
    quint64 next = m_beat;
    const bool isQuiet = m_work.isQuiet();
    while (std::ranges::none_of(
        phases, [=](const Phase &phase) { return phase.isDueAt(next) && !(isQuiet && phase.isForViewers); }))
        ++next;
    m_timer.start(m_clock, std::chrono::seconds(next - m_beat + 1), [this, next] { tick(next); });
}

void PerfHeartbeat::tick(quint64 number)
{
    m_beat = number + 1;
    scheduleTick();
    // Covers the ticks slept through: 8 and 9 in that case, so the sampling left out at 8 runs
    // now, and only once.
    const auto due = std::views::iota(std::exchange(m_done, number + 1), number + 1);
    for (const Phase &phase : phases) {
        if (std::ranges::any_of(due, [&phase](quint64 tick) { return phase.isDueAt(tick); }))
            phase.run(*this);
    }
}

void PerfHeartbeat::fire(SlowPhase &phase)
{
    // While a run is under way, a new one is dropped, not queued.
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
    // The pause grows with the last scan: 400 ms gives 1.5 s, 3 s gives 3.8 s, and 10 s gives 8 s.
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
