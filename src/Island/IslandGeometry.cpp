/*
 * Computes the rectangles of the panel and of the island in it. The notch's width gives the
 * island's, and that plus room for the glow gives the panel's; the visual frames then cut the
 * island out of the panel again. In a `Frame` y runs upwards, so `maxY` is the top edge.
 */
#include "Island/IslandGeometry.h"

#include <algorithm>
#include <cmath>

/// A strip alone would be hard to hit where it doesn't lie at the screen's edge, as below GNOME's panel.
constexpr double stripReach = 8;

double IslandGeometry::expandedWidth(double notchWidth)
{
    // A notch of 200 gives 620, one of 400 gives 680 and one of 500 gives 720.
    return std::clamp(notchWidth + 280, 620.0, 720.0);
}

double IslandGeometry::collapsedWidth(double notchWidth)
{
    return notchWidth + 44;
}

NotchPanelShape IslandGeometry::expandedShape(double notchHeight)
{
    return {.topExtension = 14, .bottomRadius = 24, .minHeight = notchHeight};
}

NotchPanelShape IslandGeometry::collapsedShape(double notchHeight)
{
    return {.topExtension = 3, .bottomRadius = 12, .minHeight = notchHeight};
}

double IslandGeometry::islandWidth(const Screen &screen)
{
    return std::min(expandedWidth(NotchMetrics::of(screen).width), screen.frame.width - 40);
}

double IslandGeometry::panelWidth(const Screen &screen)
{
    // The glow needs room on both sides: an island of 620 makes a panel of 700 if the screen is
    // wide enough.
    return std::max(std::min(screen.frame.width - 8, islandWidth(screen) + 2 * expandedGlowBleed), 0.0);
}

double IslandGeometry::availableHeight(const Screen &screen)
{
    return std::max(screen.frame.maxY() - screen.visibleFrame.minY() - 4, 320.0);
}

Frame IslandGeometry::panelFrame(const Screen &screen, double height)
{
    const double width = panelWidth(screen);
    // Only the position is rounded to whole numbers; the size stays as given.
    return {std::round(NotchMetrics::of(screen).centre - width / 2), std::round(screen.frame.maxY() - height), width,
            height};
}

double IslandGeometry::expandedContentHeight(double panelHeight, double notchHeight)
{
    return std::max(panelHeight - expandedGlowBleed, notchHeight);
}

static Frame visualFrame(const Frame &panel, double widthLimit, double glowBleed)
{
    const double width = std::min(panel.width, widthLimit);
    // Raises the lower edge by the glow's room and takes the same off the height, so the top edge
    // stays where it is.
    return {panel.midX() - width / 2, panel.minY() + glowBleed, width, std::max(panel.height - glowBleed, 1.0)};
}

Frame IslandGeometry::expandedVisualFrame(const Frame &panel, double notchWidth)
{
    return visualFrame(panel, expandedWidth(notchWidth), expandedGlowBleed);
}

Frame IslandGeometry::collapsedVisualFrame(const Frame &panel, double notchWidth, double glowBleed)
{
    return visualFrame(panel, collapsedWidth(notchWidth), glowBleed);
}

QRectF IslandGeometry::collapsedHitRect(const QRectF &panel, const NotchMetrics &notch, double height)
{
    const double whole = collapsedWidth(notch.width);
    // Measured from the full width, so that the right edge is the drawn island's. With a notch of
    // 200 and the centre at 500, the island spans 378 to 622, and the area below begins at 422,
    // before it is widened by 1.
    const double right = panel.center().x() + whole / 2;
    if (height < notch.height)
        return {right - whole, panel.top(), whole, stripReach};
    const QSizeF size = panel.size().boundedTo({notch.width, height}).expandedTo({1, 1});
    const QRectF rectangle({right - size.width(), panel.top()}, size);
    return rectangle.adjusted(-1, -1, 1, 1);
}
