#pragma once

#include "Companion/HudStates.h"
#include "Platform/Facilities/Screens.h"

#include <chrono>

/// The face's hop back into the head when the island closes. `t` runs from 0 to 1.
namespace CompanionFlightPolicy {

inline constexpr std::chrono::milliseconds hopTime(420);

/// On which side of the head the notch is.
CompanionFlightNotchSide notchSide(const Frame &head, const Screen &screen);
double faceEnterOffsetX(double t, double headSize, CompanionFlightNotchSide side);
double faceScale(double t);

} // namespace CompanionFlightPolicy
