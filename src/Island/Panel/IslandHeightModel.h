#pragma once

#include "Island/Panel/PanelHeightPolicy.h"

/// The height for which the expanded island's views are laid out. Unlike the panel's height, it leaves room for the
/// whole side column.
namespace IslandHeightModel {

/// `available` is what the screen has room for.
double contentBodyHeight(const PanelHeightPolicy::Content &content, double notchHeight, double available);
/// The height of the body with the bar and strips above it and the footer below.
double mainIslandHeight(const PanelHeightPolicy::Content &content, double notchHeight, double available);

} // namespace IslandHeightModel
