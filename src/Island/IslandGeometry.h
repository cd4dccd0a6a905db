#pragma once

#include "Island/NotchMetrics.h"
#include "Island/Panel/NotchPanelShape.h"

/// Where the panel stands on a screen, and where the island is in it.
namespace IslandGeometry {

/// Room for the glow beside and below the expanded island.
inline constexpr double expandedGlowBleed = 40;
/// The same for the collapsed one, while it shows activity.
inline constexpr double collapsedGlowBleed = 32;

/// As wide as the island is drawn.
double expandedWidth(double notchWidth);
double collapsedWidth(double notchWidth);
NotchPanelShape expandedShape(double notchHeight);
NotchPanelShape collapsedShape(double notchHeight);

/// The expanded width as far as the screen has room for it.
double islandWidth(const Screen &screen);
double panelWidth(const Screen &screen);
/// From the top of the screen to the bottom of its usable part.
double availableHeight(const Screen &screen);

/// A panel of that height: it hangs from the top edge, centred on the notch.
Frame panelFrame(const Screen &screen, double height);
/// What an expanded panel of that height shows.
double expandedContentHeight(double panelHeight, double notchHeight);

/// The part of the panel that is seen as the island.
Frame expandedVisualFrame(const Frame &panel, double notchWidth);
Frame collapsedVisualFrame(const Frame &panel, double notchWidth, double glowBleed);

/// Where a collapsed panel takes the pointer: all of the island but the dots on its left. Counted as `panel` is: y runs
/// down.
QRectF collapsedHitRect(const QRectF &panel, const NotchMetrics &notch);

} // namespace IslandGeometry
