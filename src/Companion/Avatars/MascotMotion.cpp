/*
 * Turns a gaze target and frame times into the mascot's pose. Each active call of advance moves
 * the clock, restarts the idle timer if the target changed, and drives two chained springs: the
 * eyes chase the target and the body chases the eyes. Tilt, blink and the time to the next gesture
 * are derived from that clock alone, so they need no state of their own.
 */
#include "Companion/Avatars/MascotMotion.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using std::numbers::pi;

constexpr double longestStep = 0.064;
constexpr double longestSubstep = 0.008;
constexpr double blinkPeriod = 4.7, blinkStart = 3.5, blinkEnd = 3.745;
constexpr double idleDelay = 4.5, idlePeriod = 7, idleDuration = 1.5;

static double limited(double value, double most)
{
    return std::isfinite(value) ? std::clamp(value, -most, most) : 0;
}

/// How far the idle gesture has come, from 0 to 1; none between two of them.
static std::optional<double> idleProgress(double stillFor)
{
    // Still for 12 s gives fmod(7.5, 7) / 1.5, a third of the second gesture. Before the delay the
    // remainder is negative, hence the separate test below.
    const double progress = std::fmod(stillFor - idleDelay, idlePeriod) / idleDuration;
    return stillFor > idleDelay && progress < 1 ? std::optional(progress) : std::nullopt;
}

void MascotMotion::advance(double time, QPointF target, bool isActive)
{
    // A time that is not finite or runs backwards would spoil the springs, so the whole state
    // starts afresh.
    if (!std::isfinite(time) || (isActive && lastTime && time < *lastTime)) {
        *this = {};
        return;
    }
    if (!isActive) {
        // Without a last time the next active frame has a step of 0, so the pause neither moves
        // the springs nor counts as stillness.
        lastTime.reset();
        return;
    }
    const double step = std::min(time - lastTime.value_or(time), longestStep);
    lastTime = time;
    if (step <= 0)
        return;
    clock += step;
    if (!holdsBreath)
        breath += step;

    target = {limited(target.x(), 1), limited(target.y(), 1)};
    // Limits the length as well as each axis: (1, 1) becomes about (0.71, 0.71), so a diagonal
    // look goes no further than a straight one.
    target /= std::max(1.0, std::hypot(target.x(), target.y()));
    if (target != lastTarget) {
        lastTarget = target;
        lastActivity = clock;
    }
    QPointF goal(12 * target.x(), 7 * target.y());
    if (idleProgress(clock - lastActivity))
        goal += QPointF(2 * std::sin(1.7 * clock), 1.25 * std::cos(1.3 * clock));

    // Stiff springs overshoot in long steps. A frame of 1/60 s is cut into three, and each updates
    // the velocity before the place.
    const int substeps = int(std::ceil(step / longestSubstep));
    const double substep = step / substeps;
    for (int done = 0; done < substeps; ++done) {
        eyeVelocity += ((goal - eyes) * 320 - eyeVelocity * 28) * substep;
        eyes += eyeVelocity * substep;
        bodyVelocity += ((eyes - body) * 85 - bodyVelocity * 15) * substep;
        body += bodyVelocity * substep;
    }
}

double MascotMotion::idleTilt() const
{
    const auto progress = idleProgress(clock - lastActivity);
    if (!progress)
        return 0;
    // Rises to 6 degrees in the first 35 %, holds until 60 %, then sinks back to 0, with no jump
    // at the joints.
    if (*progress < 0.35)
        return 3 * (1 - std::cos(pi * *progress / 0.35));
    return *progress < 0.6 ? 6 : 3 * (1 + std::cos(pi * (*progress - 0.6) / 0.4));
}

double MascotMotion::blinkScale() const
{
    const double phase = std::fmod(clock, blinkPeriod);
    if (phase < blinkStart || phase >= blinkEnd)
        return 1;
    // Closes to 0.08 within 0.065 s, stays there for 0.05 s and opens again over 0.13 s.
    if (phase < 3.565)
        return 1 - (phase - 3.5) / 0.065 * 0.92;
    return phase < 3.615 ? 0.08 : 0.08 + (phase - 3.615) / 0.13 * 0.92;
}

bool MascotMotion::isCalm() const
{
    return blinkScale() == 1 && !idleProgress(clock - lastActivity)
        && eyeVelocity.manhattanLength() + bodyVelocity.manhattanLength() < 0.05;
}

double MascotMotion::timeToNextBlinkOrGlance() const
{
    // At clock 4 this is fmod(8.2 - 4, 4.7) = 4.2, the blink that starts at 8.2.
    const double blink = std::fmod(blinkStart + blinkPeriod - std::fmod(clock, blinkPeriod), blinkPeriod);
    const double sinceGlance = clock - lastActivity - idleDelay;
    return std::min(blink, sinceGlance < 0 ? -sinceGlance : idlePeriod - std::fmod(sinceGlance, idlePeriod));
}

QPointF MascotMotion::project(QPointF point, QPointF gaze, bool isFlower)
{
    const double yaw = limited(gaze.x(), 14) / 27.5;
    const double pitch = limited(gaze.y(), 9) / -27.5;
    const double radius = isFlower ? 38.75 : 36.25;
    const double x = point.x() - 50;
    const double y = point.y() - 50;
    // A point outside the ball gets depth 0 instead of the root of a negative number.
    const double z = std::sqrt(std::max(radius * radius - x * x - y * y, 0.0));
    const double turnedZ = z * std::cos(yaw) - x * std::sin(yaw);
    return {x * std::cos(yaw) + z * std::sin(yaw) + 50, y * std::cos(pitch) + 50 - turnedZ * std::sin(pitch)};
}

QPolygonF MascotMotion::eyeOutline(int index, bool isHappy)
{
    constexpr double radius = 5.25;
    const double centre = eyeCentre(index);
    QPolygonF outline;
    if (isHappy) {
        for (int step = 0; step <= 32; ++step) {
            const double share = step / 32.0;
            outline << QPointF(centre - radius + 2 * radius * share, 39.75 - 20.5 * share * (1 - share));
        }
        return outline;
    }
    // The upper half circle ends on the right, where the lower one begins, so the joining line
    // forms the capsule's side.
    for (const auto &[y, start] : {std::pair(32.25, pi), std::pair(42.25, 2 * pi)}) {
        for (int step = 0; step <= 24; ++step) {
            const double angle = start + step * pi / 24;
            outline << QPointF(centre + radius * std::cos(angle), y + radius * std::sin(angle));
        }
    }
    return outline;
}
