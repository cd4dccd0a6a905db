/*
 * Keeps the current agents and the bursts of departed ones, and renders both for a given moment. A
 * new list of agents is compared with the former one, and each sphere that is missing from it
 * leaves a burst at its last position. The picture is computed afresh from the time passed in, so
 * every call must use the same clock.
 */
#include "Island/Orb/ThinkingOrbField.h"

#include "Island/Orb/ThinkingOrbPaint.h"

#include <QPainter>

#include <algorithm>

using ThinkingOrbEngine::AgentDot;
using ThinkingOrbPaint::Emphasis;

constexpr double burstSeconds = 0.55;
constexpr double secondsBetweenBursts = 0.14;
constexpr double filledPart = 0.9;

QList<AgentDot> ThinkingOrbField::agentDots(double now) const
{
    // Bursts and painting both take their positions from here, so a burst starts exactly where its
    // sphere was drawn.
    return ThinkingOrbEngine::agentDots(m_agentIDs, filledPart * size, now * speed, 1.4);
}

void ThinkingOrbField::setAgentIDs(const QStringList &ids, double now)
{
    // Finished bursts are removed here and nowhere else; until then, painting skips them by their
    // age.
    m_explosions.removeIf([now](const ThinkingOrbExplode &burst) { return now - burst.startedAt >= burstSeconds; });
    double start = now;
    // The positions must come from the former list, so m_agentIDs is replaced only after this
    // loop.
    for (const AgentDot &dot : agentDots(now)) {
        if (ids.contains(dot.id))
            continue;
        m_explosions << ThinkingOrbExplode{{dot.x, dot.y}, start, ThinkingOrbEngine::agentHash(dot.id)};
        // Three spheres that leave at 10 s burst at 10, 10.14 and 10.28 s. Until its start, a
        // burst has a negative age and isn't painted.
        start += secondsBetweenBursts;
    }
    m_agentIDs = ids;
}

double ThinkingOrbField::secondsOfBursts(double now) const
{
    double seconds = 0;
    for (const ThinkingOrbExplode &burst : m_explosions)
        seconds = std::max(seconds, burst.startedAt + burstSeconds - now);
    return seconds;
}

QImage ThinkingOrbField::picture(double now, double pixelRatio) const
{
    // A size of 0 ends here with a null image, before the divisions by `size` below.
    const int side = qRound(size * pixelRatio);
    if (side <= 0)
        return {};

    // Painted large and then shrunk: spheres of a pixel or two would twinkle as they move.
    constexpr int enlargement = 3;
    QImage large(enlargement * side, enlargement * side, QImage::Format_ARGB32_Premultiplied);
    large.fill(Qt::transparent);
    QPainter painter(&large);
    painter.setRenderHint(QPainter::Antialiasing);
    // From here on, painting uses the orb's own units with the origin at its centre. A size of 20
    // at a pixel ratio of 2 gives 120 pixels and a factor of 6.
    painter.scale(large.width() / size, large.height() / size);
    painter.translate(size / 2, size / 2);
    paint(painter, now);
    return large.scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

void ThinkingOrbField::paint(QPainter &painter, double now) const
{
    QList<AgentDot> dots =
        ThinkingOrbEngine::agentDots(ThinkingOrbEngine::idleThinkingIDs(), filledPart * size, now * speed * 0.42, 0.36)
        + agentDots(now);
    // Far spheres come first, so that nearer ones cover them; the bursts go on top of both.
    std::ranges::sort(dots, {}, &AgentDot::depth);
    for (const AgentDot &dot : std::as_const(dots)) {
        ThinkingOrbPaint::sphere(painter, {dot.x, dot.y}, dot.r, dot.a,
                                 m_agentIDs.contains(dot.id) ? Emphasis::Agent : Emphasis::Ambient);
    }

    for (const ThinkingOrbExplode &burst : m_explosions) {
        if (const double age = now - burst.startedAt; age >= 0 && age < burstSeconds)
            ThinkingOrbPaint::explode(painter, burst.origin, age / burstSeconds, burst.seed);
    }
}
