#pragma once

#include "Platform/Facilities/Screens.h"

#include <algorithm>

/// The strip at the top of a screen that belongs to the desktop's panel; where there is none, to the island.
namespace TopStrip {

inline double heightOn(const Screen &screen)
{
    const double panel = screen.frame.maxY() - screen.visibleFrame.maxY();
    return std::max(panel > 5 ? panel : 32, screen.topInset);
}

} // namespace TopStrip
