#include "App/IslandState.h"

void IslandState::expandSurface()
{
    if (surface() != IslandSurface::Expanded)
        setSurface(IslandSurface::Expanded);
}

void IslandState::minimizeIsland()
{
    if (surface() != IslandSurface::Collapsed)
        setSurface(IslandSurface::Collapsed);
}

#include "moc_IslandState.cpp"
