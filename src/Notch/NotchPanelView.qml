import QtQuick
import Brillhaven

Item {
    id: view

    required property PanelWindowController panel

    Shortcut {
        sequence: "Ctrl+,"
        context: Qt.ApplicationShortcut
        onActivated: App.island.openSettings()
    }

    Rectangle {
        readonly property rect frame: view.panel.islandFrame

        // The upper corners lie above the screen's edge, so the island seems to grow out of it.
        x: frame.x
        y: frame.y - radius
        width: frame.width
        height: frame.height + radius
        radius: view.panel.islandRadius
        color: "#0c0c0e"

        TapHandler {
            onTapped: App.island.surface === IslandState.IslandSurface.Expanded ? App.island.minimizeIsland()
                                                                                : App.island.expandSurface()
        }
    }
}
