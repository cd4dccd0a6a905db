/*
 * Works out the rectangle in which a drag counts as aimed at the island. An expanded island uses
 * its whole panel, a collapsed one a rail centred on the panel. Without a usable panel, the rail
 * is placed at the top of the screen from the notch's metrics. Each result is widened by the same
 * margin.
 */
#include "Island/Panel/NotchDropRailController.h"

#include "Island/NotchMetrics.h"
#include "Platform/Platform.h"

#include <algorithm>
#include <cmath>

constexpr double margin = 18;

// A notch of 200 gives a rail of 320; below 140, the minimum of 260 applies.
static double railWidth(double notchWidth)
{
    return std::max(notchWidth + 120, 260.0);
}

static bool isUsable(const Frame &frame)
{
    return frame.width > 1 && frame.height > 1;
}

NotchDropRailController &NotchDropRailController::shared()
{
    return Platform::current().shared<NotchDropRailController>();
}

void NotchDropRailController::updateDropBounds(const Frame &panel, Island island, double notchWidth)
{
    const double width = railWidth(notchWidth);
    const Frame rail{panel.midX() - width / 2, panel.y, width, std::max(panel.height, 28.0)};
    // A panel of no real size clears the rectangle instead of leaving the former one in place.
    m_dropRect = isUsable(panel) ? (island == Island::Expanded ? panel : rail).grown(margin) : Frame();
}

void NotchDropRailController::recalculateDropBounds(const Frame &lastPanel, const Screen &screen)
{
    const NotchMetrics notch = NotchMetrics::of(screen);
    if (isUsable(lastPanel))
        return updateDropBounds(lastPanel, Island::Collapsed, notch.width);
    const double width = railWidth(notch.width);
    const double band = std::max(notch.height, 32.0);
    // y grows upwards, so the band's origin lies one band below the screen's top edge. A notch of
    // 200 centred at 960 puts the left edge at 800, before the margin.
    const Frame rail{std::round(notch.centre - width / 2), std::round(screen.frame.maxY() - band), width, band};
    m_dropRect = rail.grown(margin);
}
