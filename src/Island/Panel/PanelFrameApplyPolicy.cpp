/*
 * Serialises changes of the panel's frame. A request either starts a change, with a duration and a
 * generation, or is queued or found needless. The caller hands that generation back when the
 * change ends, and may receive a follow-up that asks for another request.
 */
#include "Island/Panel/PanelFrameApplyPolicy.h"

#include <cmath>
#include <utility>

using namespace std::chrono_literals;

PanelFrameApplyPolicy::Action PanelFrameApplyPolicy::request(const Request &request)
{
    if (isApplying()) {
        // The queued target isn't kept, so the follow-up needs a fresh one. Once the running
        // change or a queued request is animated, the follow-up is too.
        m_pending = FollowUp{request.animated || m_inFlightAnimated || (m_pending && m_pending->animated)};
        return {Action::Queued};
    }
    if (framesEqual(request.target, m_lastApplied))
        return {Action::Unchanged};

    // Counting up first makes the first generation 1, since 0 means that nothing runs.
    m_applyingGeneration = ++m_generation;
    m_inFlightAnimated = request.animated;
    // Recorded at the start of the change, not at its end.
    m_lastApplied = request.target;
    const auto duration = request.expanded ? 250ms : 120ms;
    return {Action::ApplyTarget, request.animated ? duration : 0ms, m_generation};
}

std::optional<PanelFrameApplyPolicy::FollowUp> PanelFrameApplyPolicy::complete(Generation generation)
{
    if (!isApplying() || generation != m_applyingGeneration)
        return {};
    m_applyingGeneration = 0;
    return std::exchange(m_pending, {});
}

void PanelFrameApplyPolicy::supersede()
{
    // m_generation isn't reset, so a late completion of the abandoned change can't match a newer
    // one.
    m_applyingGeneration = 0;
    m_lastApplied = {};
    m_pending.reset();
}

bool PanelFrameApplyPolicy::framesEqual(const Frame &one, const Frame &other, double epsilon)
{
    const auto near = [epsilon](double a, double b) { return std::abs(a - b) < epsilon; };
    return near(one.x, other.x) && near(one.y, other.y) && near(one.width, other.width)
        && near(one.height, other.height);
}
