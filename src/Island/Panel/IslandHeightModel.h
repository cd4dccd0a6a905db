#pragma once

#include "Island/Panel/PanelHeightPolicy.h"

/// The height that the expanded island's views are laid out for. Unlike the panel's, it leaves room for the whole
/// side column.
namespace IslandHeightModel {

/// `available` is what the screen has room for.
double contentBodyHeight(const PanelHeightPolicy::Content &content, double notchHeight, double available);
/// The body with the bar and the strips above it and the footer below.
double mainIslandHeight(const PanelHeightPolicy::Content &content, double notchHeight, double available);

} // namespace IslandHeightModel
