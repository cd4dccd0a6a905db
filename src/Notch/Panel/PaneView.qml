import QtQuick
import Brillhaven

/// The chosen pane below the header. The panes are kept, so each shows at once and keeps its place.
Item {
    id: view

    readonly property int pane: App.island.islandPane

    HorizontalSwipeCatcher {
        anchors.fill: parent
        onSwiped: forward => App.island.cycleIslandPane(forward ? IslandState.Direction.Forward
                                                                : IslandState.Direction.Backward)
    }

    ActivityHeader {
        id: header

        x: 4
        width: parent.width - 8
        filteredSessionCount: sessions.filteredSessionCount
    }

    Item {
        y: header.height + 6
        width: parent.width
        height: Math.max(0, parent.height - y)

        SessionsPane {
            id: sessions

            anchors.fill: parent
            visible: view.pane === IslandState.IslandPane.Sessions
        }

        ChatTranscriptFeed {
            anchors.fill: parent
            visible: view.pane === IslandState.IslandPane.Chat
        }

        // Made when it is first chosen, which many users never do.
        Loader {
            objectName: "brainPane"
            anchors.fill: parent
            visible: view.pane === IslandState.IslandPane.Brain
            active: false
            onVisibleChanged: if (visible) active = true
            Component.onCompleted: if (visible) active = true

            sourceComponent: BrainInspectorView {
                id: inspectorView

                inspector: BrainInspectorModel { isSeen: inspectorView.visible }
                onPickerWanted: App.island.showModelPicker = true
            }
        }
    }
}
