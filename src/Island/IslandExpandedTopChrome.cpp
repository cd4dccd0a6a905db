/*
 * Adds up the strips shown, each with 8 below it. Health rows have 4 between them: two rows take
 * 42 * 2 + 4 + 8 = 96.
 */
#include "Island/IslandExpandedTopChrome.h"

#include "Island/HealthStripVisibility.h"

#include <algorithm>

double IslandExpandedTopChrome::estimate(const Inputs &inputs)
{
    const auto strip = [](bool isShown, double height) { return isShown ? height + 8 : 0; };
    const int rows = std::min(inputs.healthRows, HealthStripVisibility::mostRows);
    return strip(rows > 0, 42 * rows + 4 * (rows - 1)) + strip(inputs.showsEmailUrgent, 40)
        + strip(inputs.showsConfirm, 52) + strip(inputs.showsSchedule, 32) + strip(inputs.showsEmailHandoff, 212);
}
