#pragma once

#include "Island/NotchMetrics.h"
#include "Island/Panel/NotchPanelShape.h"

/// Where the panel stands on a screen, and where the island is in it.
namespace IslandGeometry {

/// Room for the glow beside and below the expanded island.
inline constexpr double expandedGlowBleed = 40;
/// Room for the glow of the collapsed island while it shows activity.
inline constexpr double collapsedGlowBleed = 32;

/// The width of the island as it is drawn.
double expandedWidth(double notchWidth);
double collapsedWidth(double notchWidth);
NotchPanelShape expandedShape(double notchHeight);
NotchPanelShape collapsedShape(double notchHeight);

/// The expanded width, or less on a narrow screen.
double islandWidth(const Screen &screen);
double panelWidth(const Screen &screen);
/// From the top of the screen to the bottom of its usable part.
double availableHeight(const Screen &screen);

/// The place of a panel of that height, which hangs from the top edge, centred on the notch.
Frame panelFrame(const Screen &screen, double height);
/// The height of the island in an expanded panel, without the room for the glow.
double expandedContentHeight(double panelHeight, double notchHeight);

/// The part of the panel where the island is drawn.
Frame expandedVisualFrame(const Frame &panel, double notchWidth);
Frame collapsedVisualFrame(const Frame &panel, double notchWidth, double glowBleed);

/// Where the pointer opens a collapsed island of that height: all of it but the dots on its left. A strip has no dots, and
/// reaches a little further down. In the coordinates of `panel`, with y running down.
QRectF collapsedHitRect(const QRectF &panel, const NotchMetrics &notch, double height);

} // namespace IslandGeometry
