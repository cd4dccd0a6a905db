/*
 * Works out in advance the path of a thrown head to an edge of its bounds, either as a straight
 * slide or as a simulated flight with gravity and bounces. The flight advances in fixed steps,
 * collects places as samples and stops when the head lands, comes to rest or runs out of time. An
 * edge is then chosen and eased samples lead exactly onto it. Playback only interpolates between
 * the samples, so nothing is simulated while the head is being drawn.
 */
#include "Companion/HudThrowPath.h"

#include <algorithm>
#include <cmath>

using HudChatPlacement::ScreenEdge;
using std::abs;

constexpr double minSpeed = 100;
constexpr double slideTime = 0.28;

constexpr double firstRestitution = 0.34;
constexpr double restitution = 0.55;
constexpr double bounceDecay = 0.78;
constexpr double tangentKeep = 0.82;
constexpr double gravity = 1750;
constexpr double snapSpeedFraction = 0.1;
constexpr double stickImpactFraction = 0.6;
constexpr int maxBounces = 14;
constexpr double stepTime = 1.0 / 120;
constexpr double maxDuration = 3.2;
/// How far a bounce lifts the head off the top or the bottom.
constexpr double clearance = 0.75;

static double length(QPointF vector)
{
    return std::hypot(vector.x(), vector.y());
}

static ScreenEdge edgeAhead(QPointF velocity)
{
    // An exact diagonal counts as sideways.
    if (abs(velocity.y()) <= abs(velocity.x()))
        return velocity.x() >= 0 ? ScreenEdge::Right : ScreenEdge::Left;
    return velocity.y() >= 0 ? ScreenEdge::Top : ScreenEdge::Bottom;
}

static QPointF onEdge(QPointF origin, ScreenEdge edge, const Frame &bounds)
{
    QPointF target = HudChatPlacement::clamp(origin, bounds);
    switch (edge) {
    case ScreenEdge::Left: target.setX(bounds.minX()); break;
    case ScreenEdge::Right: target.setX(bounds.maxX()); break;
    case ScreenEdge::Top: target.setY(bounds.maxY()); break;
    case ScreenEdge::Bottom: target.setY(bounds.minY()); break;
    }
    return target;
}

namespace {

/// A head under gravity, between four walls.
class Flight
{
public:
    // Both thresholds scale with the throw: at 1000 an impact below 600 sticks and a speed below
    // 100 counts as rest. The samples start with the clamped place, so that member must be
    // declared before them.
    Flight(QPointF origin, QPointF velocity, const Frame &bounds)
        : m_bounds(bounds),
          m_edgeAhead(edgeAhead(velocity)),
          m_stickSpeed(stickImpactFraction * length(velocity)),
          m_snapSpeed(std::max(28.0, snapSpeedFraction * length(velocity))),
          m_place(HudChatPlacement::clamp(origin, bounds)),
          m_vx(velocity.x()),
          m_vy(velocity.y()),
          m_samples{m_place}
    {
    }

    HudThrowPath fly()
    {
        for (double time = 0; time < maxDuration;) {
            step();
            time += stepTime;
            if (m_landing || comesToRest(time))
                break;
        }
        const ScreenEdge edge = finalEdge();
        // Starts from the last sample rather than the present place, since the two can differ by a
        // move too small to record.
        settle(onEdge(m_samples.last(), edge, m_bounds));
        return {edge, m_samples, stepTime};
    }

private:
    void step()
    {
        m_vy -= gravity * stepTime;
        m_place += QPointF(m_vx, m_vy) * stepTime;
        m_hasBounced = false;
        // The sides come before top and bottom, so a head in a corner can hit both in one step.
        // The count rises only afterwards, so both hits lose speed at the same rate and count as
        // one bounce.
        hitSides();
        if (m_place.y() >= m_bounds.maxY())
            hitTop();
        else if (m_place.y() <= m_bounds.minY())
            hitBottom();
        if (m_hasBounced) {
            ++m_bounces;
            m_vx = abs(m_vx) < 8 ? 0 : m_vx;
            m_vy = abs(m_vy) < 8 ? 0 : m_vy;
        }
        // Tiny moves are left out, but bounces and landings are recorded however small the move.
        if (m_hasBounced || m_landing || length(m_place - m_samples.last()) >= 0.28)
            m_samples << m_place;
    }

    void rebound(double &normal, double &tangent) const
    {
        // The first bounce keeps 0.34 of the speed, the second 0.55 and the third 0.55 × 0.78 =
        // 0.429. Speed along the wall is cut by a further 0.82.
        const double kept = m_bounces == 0 ? firstRestitution : restitution * std::pow(bounceDecay, m_bounces - 1);
        normal *= -kept;
        tangent *= kept * tangentKeep;
    }

    void hitSides()
    {
        const bool isLeft = m_place.x() <= m_bounds.minX();
        if (!isLeft && m_place.x() < m_bounds.maxX())
            return;
        m_place.setX(isLeft ? m_bounds.minX() : m_bounds.maxX());
        const double impact = isLeft ? -m_vx : m_vx;
        // A head that already moves away from the wall is only put back inside, without losing
        // speed or counting a bounce.
        if (impact <= 0)
            return;
        if (impact < m_stickSpeed) {
            m_vx = 0;
            m_vy *= 0.5;
            m_landing = isLeft ? ScreenEdge::Left : ScreenEdge::Right;
        } else {
            rebound(m_vx, m_vy);
            m_hasBounced = true;
        }
    }

    void hitTop()
    {
        m_place.setY(m_bounds.maxY());
        if (m_vy <= 0)
            return;
        if (m_vy < m_stickSpeed) {
            m_landing = ScreenEdge::Top;
        } else {
            rebound(m_vy, m_vx);
            m_place.ry() -= clearance;
            m_hasBounced = true;
        }
    }

    void hitBottom()
    {
        m_place.setY(m_bounds.minY());
        if (m_vy >= 0)
            return;
        rebound(m_vy, m_vx);
        const bool skids = abs(m_vx) >= 0.85 * m_snapSpeed;
        // These speeds are the ones left after the rebound. The first impact bounces however weak
        // it is; later ones need 42 upwards, or just 1 if the head still moves fast along the
        // floor.
        if (m_vy >= 42 || m_bounces == 0 || (skids && m_vy >= 1)) {
            m_place.ry() += clearance;
            m_hasBounced = true;
            return;
        }
        // Too weak to bounce: a slow head lands, while a fast one stays in flight and slides on
        // along the bottom.
        m_vy = 0;
        if (!skids)
            m_landing = ScreenEdge::Bottom;
    }

    bool comesToRest(double time)
    {
        const double height = m_place.y() - m_bounds.minY();
        // Close to the floor and with hardly any vertical speed, the head either lands or loses a
        // tenth of its sideways speed in each step.
        if (height <= 0.5 && time > 0.1 && abs(m_vy) < 1) {
            if (abs(m_vx) < m_snapSpeed)
                m_landing = ScreenEdge::Bottom;
            m_vx *= 0.9;
        }
        const double speed = std::hypot(m_vx, m_vy);
        const bool isSpent = m_bounces >= 1 && speed < m_snapSpeed && abs(m_vy) < 23.1 && time > 0.12;
        const bool hasBouncedEnough = m_bounces >= maxBounces && speed < 1.5 * m_snapSpeed;
        if (height <= 3 && abs(m_vx) < m_snapSpeed && (isSpent || hasBouncedEnough))
            m_landing = ScreenEdge::Bottom;
        // The second case ends a slow flight that has hit nothing after 0.65 s. It sets no
        // landing, so the edge is still open.
        return m_landing || (m_bounces == 0 && speed < m_snapSpeed && time > 0.65);
    }

    ScreenEdge finalEdge() const
    {
        // Gravity has the last word after a bounce: without a landing on another wall the head
        // goes to the bottom.
        if (m_landing || m_bounces > 0)
            return m_landing.value_or(ScreenEdge::Bottom);
        const QPointF last = m_samples.last();
        const auto distance = [&](ScreenEdge edge) { return length(onEdge(last, edge, m_bounds) - last); };
        // The edge that the throw aimed at wins within 120, even if another is nearer. Beyond that
        // the nearest is taken, and the aimed one wins a tie because it is listed first.
        if (distance(m_edgeAhead) < 120)
            return m_edgeAhead;
        using enum ScreenEdge;
        return std::ranges::min({m_edgeAhead, Left, Right, Top, Bottom}, {}, distance);
    }

    void settle(QPointF target)
    {
        const QPointF last = m_samples.last();
        const double distance = length(target - last);
        if (distance == 0)
            return;
        // Longer ways get more samples, so the head covers more ground per sample: 56 gives 4 of
        // them.
        const int count = distance <= 0.75 ? 1
            : distance < 48                ? std::clamp(int(distance / 8), 3, 8)
            : distance < 160               ? std::clamp(int(distance / 14), 4, 12)
                                           : std::clamp(int(distance / 22), 6, 16);
        // With 4 samples the remaining way shrinks to 42 %, 12.5 %, 1.6 % and 0, so the last one
        // is exactly the target.
        for (int index = 1; index <= count; ++index)
            m_samples << target - (target - last) * std::pow(1 - double(index) / count, 3);
    }

    Frame m_bounds;
    ScreenEdge m_edgeAhead;
    double m_stickSpeed; ///< a softer impact stays on the wall
    double m_snapSpeed; ///< a slower head is as good as at rest
    QPointF m_place;
    double m_vx, m_vy;
    QList<QPointF> m_samples;
    int m_bounces = 0;
    bool m_hasBounced = false; ///< whether the head has bounced in the present step
    std::optional<ScreenEdge> m_landing;
};

} // namespace

std::optional<HudThrowPath> HudThrowPath::straight(QPointF origin, QPointF velocity, const Frame &bounds)
{
    if (length(velocity) < minSpeed)
        return std::nullopt;
    const ScreenEdge edge = edgeAhead(velocity);
    // Just two samples, so the step time is the duration of the whole slide.
    return HudThrowPath{edge, {origin, onEdge(origin, edge, bounds)}, slideTime};
}

std::optional<HudThrowPath> HudThrowPath::bouncing(QPointF origin, QPointF velocity, const Frame &bounds)
{
    if (length(velocity) < minSpeed)
        return std::nullopt;
    const HudThrowPath path = Flight(origin, velocity, bounds).fly();
    // Interpolation needs a second sample to move towards, so a shorter path counts as no throw.
    return path.samples.size() < 2 ? std::nullopt : std::optional(path);
}

QPointF HudThrowPath::origin(double u) const
{
    // The end is handled first, as the sample after the last would be read below. With 5 samples,
    // u = 0.6 gives position 2.4, which is 40 % of the way from sample 2 to sample 3.
    if (u >= 1)
        return samples.last();
    const double position = std::max(u, 0.0) * double(samples.size() - 1);
    const auto index = qsizetype(position);
    return samples[index] + (samples[index + 1] - samples[index]) * (position - double(index));
}
