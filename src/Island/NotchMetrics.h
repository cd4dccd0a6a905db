#pragma once

#include "Platform/Facilities/Screens.h"

/// The place at the top of a screen that the island grows out of.
struct NotchMetrics
{
    double width;
    double height;
    double centre; ///< an x coordinate on the desktop
    bool isOverWindows; ///< their title bars lie there, and no panel of the desktop

    static NotchMetrics of(const Screen &screen);
};
