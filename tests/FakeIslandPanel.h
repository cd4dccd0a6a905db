#pragma once

#include "Island/Panel/IslandPanel.h"

/// Counts how often the state wants its frame fitted.
struct FakeIslandPanel : IslandPanel
{
    int syncs = 0;
    Frame visualIsland;
    bool hasKeys = false;

    void syncFrameToCurrentSurface(Animated) override { ++syncs; }
    Frame sharedVisualIslandFrame() const override { return visualIsland; }
    bool isWriting() const override { return hasKeys; }
};
