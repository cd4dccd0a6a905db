#include "Island/NotchMetrics.h"

#include "Platform/TopStrip.h"

#include <algorithm>

NotchMetrics NotchMetrics::of(const Screen &screen)
{
    double gap = 0;
    if (screen.topLeftArea && screen.topRightArea)
        gap = screen.topRightArea->minX() - screen.topLeftArea->maxX();

    return {.width = gap > 80 ? gap : std::clamp(0.14 * screen.frame.width, 160.0, 240.0),
            .height = TopStrip::heightOn(screen),
            .centre = gap > 40 ? screen.topLeftArea->maxX() + gap / 2 : screen.frame.midX()};
}
