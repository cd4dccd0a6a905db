import QtQuick
import Brillhaven

/// The column beside the panes: the companion's portrait and the usage meters.
Item {
    id: column

    readonly property bool hasContent: hasPortrait || meters.hasContent
    readonly property bool hasPortrait: App.companion.hasViews && App.companion.showCompanionPortrait

    width: 148
    clip: meters.y + meters.height > height
    onVisibleChanged: if (visible) App.companion.pinAndWakePortrait()

    PortraitCard {
        id: portrait

        objectName: "portrait"
        width: column.width
        height: 158
        visible: column.hasPortrait
        caption: App.activity.statusMessage
    }

    ProviderQuotaStack {
        id: meters

        y: column.hasPortrait ? portrait.height + 6 : 0
    }
}
