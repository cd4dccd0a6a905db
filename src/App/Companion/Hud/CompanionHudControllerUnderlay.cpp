/*
 * Finds out what lies beneath the head and publishes it as the underlay context. Requests pass
 * through refreshUnderlayContext, which keeps one look running and at most one waiting;
 * resolveUnderlay starts the waiting one when it is done. The throttled refresh and the resampling
 * after rest both use m_pendingUnderlayRefreshTask.
 */
#include "App/Companion/Hud/CompanionHudController.h"

#include "App/AppState.h"
#include "App/Sessions/SessionsState.h"
#include "Companion/Underlay/HudUnderlayResolver.h"

using namespace std::chrono_literals;

constexpr Clock::Duration shortestDeferral = 20ms;
/// After the head has come to rest, the window beneath it may still move or open.
constexpr std::array resampleWaits{80ms, 200ms, 450ms};

QCoro::Task<std::optional<HudUnderlayContext>> CompanionHudController::resolveUnderlay(Force notify)
{
    const std::stop_token life = m_life.token();
    const int serial = ++m_underlay.begun;
    m_underlay.lastRefreshAt = clock().elapsed();
    ++m_underlay.running;
    const auto found = co_await HudUnderlayResolver::resolve(headFrame(), m_app.sessions()->agentSessions());
    // The controller may be gone after the wait, so no member may be touched before this check of
    // the token taken at the start.
    if (life.stop_requested())
        co_return found;
    --m_underlay.running;
    // An answer that a later look has overtaken is dropped: once look 2 has published, look 1 no
    // longer counts.
    if (serial > m_underlay.published) {
        m_underlay.published = serial;
        if (notify == Force::Yes || found != underlayContext())
            setUnderlayContext(found);
    }
    // Runs after the count went down, or the waiting request would only be put back to wait.
    if (const auto waiting = std::exchange(m_underlay.waiting, {}))
        refreshUnderlayContext(*waiting);
    co_return found;
}

void CompanionHudController::refreshUnderlayContext(Force notify)
{
    // One look at a time: a slow browser would otherwise take up every thread during a drag.
    if (m_underlay.running == 0)
        resolveUnderlay(notify);
    else if (m_underlay.waiting != Force::Yes)
        m_underlay.waiting = notify;
}

void CompanionHudController::refreshUnderlayContextThrottled(Clock::Duration minInterval)
{
    const auto elapsed = m_underlay.lastRefreshAt ? clock().elapsed() - *m_underlay.lastRefreshAt : minInterval;
    if (elapsed >= minInterval)
        return refreshUnderlayContext(Force::Yes);
    // With an interval of 80 ms and the last look 30 ms ago, this waits 50 ms; at 70 ms ago the
    // remaining 10 are raised to 20.
    m_pendingUnderlayRefreshTask.start(clock(), std::max(minInterval - elapsed, shortestDeferral),
                                       [this] { refreshUnderlayContext(Force::Yes); });
}

// Each wait begins when the one before is over, so from round 0 the looks come after 80, 280 and
// 730 ms.
void CompanionHudController::scheduleUnderlayResample(size_t round)
{
    if (round == resampleWaits.size())
        return;
    m_pendingUnderlayRefreshTask.start(clock(), resampleWaits[round], [this, round] {
        refreshUnderlayContext(Force::Yes);
        scheduleUnderlayResample(round + 1);
    });
}
