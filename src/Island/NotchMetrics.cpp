/*
 * Derives the place and size of the island's root from a screen's geometry, with fallbacks where
 * there is no wide gap at the top.
 */
#include "Island/NotchMetrics.h"

#include <algorithm>

NotchMetrics NotchMetrics::of(const Screen &screen)
{
    double gap = 0;
    if (screen.topLeftArea && screen.topRightArea)
        gap = screen.topRightArea->minX() - screen.topLeftArea->maxX();

    // y grows upwards here, so this is the height of the strip kept free at the top edge.
    const double panel = screen.frame.maxY() - screen.visibleFrame.maxY();
    const bool hasPanel = panel > 5;
    // Without a wide gap, 14% of the screen counts, held within 160 to 240: a width of 1440 gives
    // 201.6, and 1920 gives 240.
    return {.width = gap > 80 ? gap : std::clamp(0.14 * screen.frame.width, 160.0, 240.0),
            .height = std::max(hasPanel ? panel : 32, screen.topInset),
            .centre = gap > 40 ? screen.topLeftArea->maxX() + gap / 2 : screen.frame.midX(),
            .isOverWindows = !hasPanel && screen.topInset <= 0};
}
