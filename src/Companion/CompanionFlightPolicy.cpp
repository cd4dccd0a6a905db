/*
 * Computes the face's sideways offset and scale during the hop from the progress t, with the side
 * of the notch giving the offset its direction.
 */
#include "Companion/CompanionFlightPolicy.h"

#include <algorithm>
#include <cmath>

constexpr double narrowestNotch = 40;

CompanionFlightNotchSide CompanionFlightPolicy::notchSide(const Frame &head, const Screen &screen)
{
    double notch = screen.frame.midX();
    const auto &left = screen.topLeftArea, &right = screen.topRightArea;
    // Without a gap wider than 40 between the top areas, the middle of the screen counts as the
    // notch.
    if (left && right && right->minX() - left->maxX() > narrowestNotch)
        notch = (left->maxX() + right->minX()) / 2;
    return notch > head.midX() ? CompanionFlightNotchSide::Right : CompanionFlightNotchSide::Left;
}

double CompanionFlightPolicy::faceEnterOffsetX(double t, double headSize, CompanionFlightNotchSide side)
{
    t = std::clamp(t, 0.0, 1.0);
    const double eased = t < 0.5 ? 4 * t * t * t : 1 - std::pow(2 - 2 * t, 3) / 2;
    const double amplitude = std::max(1.35 * headSize, 24.0);
    // A head of 40 starts 54 away, is 27 away at half time and ends at 0.
    return (side == CompanionFlightNotchSide::Right ? amplitude : -amplitude) * (1 - eased);
}

double CompanionFlightPolicy::faceScale(double t)
{
    t = std::clamp(t, 0.0, 1.0);
    return 0.92 + 0.08 * t * t * (3 - 2 * t);
}
