import QtQuick
import Brillhaven

Item {
    TapHandler {
        onTapped: App.island.surface === IslandState.Expanded ? App.island.minimizeIsland() : App.island.expandSurface()
    }
}
