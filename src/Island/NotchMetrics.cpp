#include "Island/NotchMetrics.h"

#include <algorithm>

NotchMetrics NotchMetrics::of(const Screen &screen)
{
    double gap = 0;
    if (screen.topLeftArea && screen.topRightArea)
        gap = screen.topRightArea->minX() - screen.topLeftArea->maxX();

    double menuBar = screen.frame.maxY() - screen.visibleFrame.maxY();
    if (menuBar <= 5)
        menuBar = 32;

    return {.width = gap > 80 ? gap : std::clamp(0.14 * screen.frame.width, 160.0, 240.0),
            .height = std::max(menuBar, screen.topInset),
            .centre = gap > 40 ? screen.topLeftArea->maxX() + gap / 2 : screen.frame.midX()};
}
