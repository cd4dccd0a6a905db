/*
 * Computes the spheres from identifiers, size and time alone and keeps no state between calls.
 * Each identifier is hashed into three fractions, which set its orbit, tilt, speed and direction.
 * Its index in the list also enters the speed and the starting angle, so the order of the
 * identifiers matters.
 */
#include "Island/Orb/ThinkingOrbEngine.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Qt::StringLiterals;

QStringList ThinkingOrbEngine::idleThinkingIDs()
{
    return {u"__think:0"_s, u"__think:1"_s, u"__think:2"_s, u"__think:3"_s, u"__think:4"_s};
}

quint64 ThinkingOrbEngine::agentHash(const QString &id)
{
    quint64 hash = 0x14650FB0739D0383;
    // The product wraps modulo 2^64, as unsigned arithmetic defines.
    for (const char byte : id.toUtf8())
        hash = (hash ^ quint8(byte)) * 0x100000001B3;
    return hash;
}

double ThinkingOrbEngine::agentHash01(const QString &id)
{
    // Yields steps of 1/10000, from 0 to 0.9999.
    return double(agentHash(id) % 10000) / 10000;
}

QList<ThinkingOrbEngine::AgentDot> ThinkingOrbEngine::agentDots(const QStringList &ids, double size, double t,
                                                                double radiusScale)
{
    const double scale = std::max(radiusScale, 0.15);
    // For a size of 100 and a scale of 1.4, the radii are held between 2.8 and 12.
    const double largest = size * (0.072 * scale / 1.4 + 0.048);
    const double smallest = size * (0.012 * scale / 1.4 + 0.016);

    QList<AgentDot> dots;
    for (const QString &id : ids) {
        const auto index = double(dots.size());
        const double own = agentHash01(id);
        // The suffixes draw further fractions from the same identifier, so that tilt and direction
        // don't simply follow the orbit.
        const double path = agentHash01(id + "#path"_L1);
        const double spin = agentHash01(id + "#spin"_L1);

        const double angularSpeed = (0.12 * index + 1.5 * own + 0.45) * (spin > 0.55 ? 1 : -1);
        const double angle = 0.37 * index + 2 * std::numbers::pi * own + t * angularSpeed;
        const double tilt = 1.15 * path + 0.25;
        // The orbit's radius lies between about 0.14 and 0.31 of the size.
        const double orbit = 0.34 * size * (0.48 * own + 0.42);
        // The two sines multiply to a value from -1 to 1, which is shifted and halved to 0 to 1.
        // The lower bound on the divisor prevents 0/0 when the size is 0.
        const double depth = (orbit * std::sin(tilt) * std::sin(angle) / std::max(orbit, 0.01) + 1) / 2;
        dots << AgentDot{.id = id,
                         .x = (1 + 0.18 * (path - 0.5)) * orbit * std::cos(angle),
                         .y = (1 + 0.18 * (spin - 0.5)) * orbit * std::cos(tilt) * std::sin(angle),
                         .r = std::min(largest, std::max(smallest, size / 18 * scale * (0.4 * depth + 1.2))),
                         .a = 0.1 * depth + 0.9,
                         .depth = depth};
    }
    return dots;
}
