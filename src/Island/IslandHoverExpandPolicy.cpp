/*
 * Tells whether the pointer is on the island or within a small margin around it.
 */
#include "Island/IslandHoverExpandPolicy.h"

#include <algorithm>

bool IslandHoverExpandPolicy::isOverIsland(QPointF pointer, const Frame &visualIsland, const Frame &panel)
{
    Frame island = visualIsland;
    // A frame this small is replaced by one guessed from the panel: 700 wide gives 385, centred.
    if (island.width < 40 || island.height < 12) {
        if (panel.width <= 1 || panel.height <= 1)
            return false;
        const double width = std::min({panel.width, 720.0, std::max(0.55 * panel.width, 260.0)});
        island = {panel.midX() - width / 2, panel.y, width, panel.height};
    }
    constexpr double slack = 6;
    return island.grown(slack).contains(pointer);
}

#include "moc_IslandHoverExpandPolicy.cpp"
