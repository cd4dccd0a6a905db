#pragma once

#include "Island/Panel/IslandPanel.h"

/// Counts how often the state wants its frame fitted.
struct FakeIslandPanel : IslandPanel
{
    int syncs = 0;
    Frame visualIsland;

    void syncFrameToCurrentSurface(Animated) override { ++syncs; }
    Frame sharedVisualIslandFrame() const override { return visualIsland; }
};
