/*
 * Turns a swipe's travel and duration into a throw velocity in the same direction.
 */
#include "Companion/HudSwipe.h"

#include <algorithm>
#include <cmath>

constexpr double leastTravel = 10;
constexpr double slowest = 220;
constexpr double fastest = 2200;

std::optional<QPointF> HudSwipe::velocity() const
{
    const double distance = std::hypot(travel.x(), travel.y());
    if (distance < leastTravel)
        return std::nullopt;
    const double seconds = std::clamp(std::chrono::duration<double>(end - start).count(), 0.05, 0.55);
    // 100 points in 0.25 s give 1600 + 220 = 1820; the least duration also prevents a division by
    // zero.
    const double speed = std::clamp(distance * 16 + distance / seconds * 0.55, slowest, fastest);
    return travel / distance * speed;
}
