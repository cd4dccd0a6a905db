/*
 * Holds the fixed table of text sizes and maps an arbitrary scale onto one of its entries.
 */
#include "Island/IslandTextSizeStep.h"

#include <algorithm>
#include <cmath>

constexpr std::array<IslandTextSizeStep, 4> IslandTextSizeStep::allCases{{
    {u"smaller", u"Smaller", u"85%", 0.85},
    {u"default", u"Default", u"100%", 1.0},
    {u"larger", u"Larger", u"115%", 1.15},
    {u"largest", u"Largest", u"130%", 1.3},
}};

const IslandTextSizeStep &IslandTextSizeStep::nearest(double scale)
{
    // min_element returns the first of equal minima, so the ascending table yields the smaller
    // step on a tie.
    return *std::ranges::min_element(allCases, {}, [scale](const auto &step) { return std::abs(step.scale - scale); });
}
