import QtQuick
import Brillhaven

/// Beside the panes: the companion's portrait, once there are views that draw a face.
Item {
    id: column

    readonly property bool hasContent: App.companion.hasViews && App.companion.showCompanionPortrait

    width: 148
    clip: portrait.height > height
    onVisibleChanged: if (visible) App.companion.pinAndWakePortrait()

    PortraitCard {
        id: portrait

        objectName: "portrait"
        width: column.width
        height: 158
        caption: App.activity.statusMessage
    }
}
