import QtQuick
import Brillhaven

/// The island. The window's controller gives this item the panel's frame.
Item {
    id: view

    required property IslandPanelPresentation presentation
    required property bool hasNotch
    required property real notchHeight
    required property real notchW

    Shortcut {
        sequence: "Ctrl+,"
        context: Qt.ApplicationShortcut
        onActivated: App.island.openSettings()
    }

    // The upper corners lie above the screen's edge, so the island seems to grow out of it.
    Rectangle {
        x: (view.width - width) / 2 - (view.presentation.expanded ? 0 : 22)
        y: -radius
        width: view.presentation.expanded ? view.width - 80 : view.notchW + 44
        height: radius + (view.presentation.expanded ? Math.max(view.height - 40, view.notchHeight) : view.notchHeight)
        radius: view.presentation.expanded ? 24 : 12
        color: view.presentation.expanded ? "#1c1f24" : "black"

        TapHandler {
            onTapped: App.island.surface === IslandState.IslandSurface.Expanded ? App.island.minimizeIsland()
                                                                                : App.island.expandSurface()
        }
    }
}
