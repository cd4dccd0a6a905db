import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Strips, body and footer. The footer stays at the bottom; the body gets the room that the strips leave.
Item {
    id: stack

    readonly property alias settingsPage: settingsPage
    readonly property real spacing: 8
    readonly property real roomAboveFooter: Math.max(0, height - IslandLayout.footerContentHeight - spacing)

    // Scrolls only if the strips alone are higher than the island.
    Flickable {
        id: stripsArea

        width: parent.width
        height: Math.min(contentHeight, stack.roomAboveFooter)
        contentHeight: strips.implicitHeight
        interactive: contentHeight > height
        clip: interactive
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: IslandScrollBar {}

        StatusStrips {
            id: strips

            x: 10
            width: stripsArea.width - 20
            spacing: stack.spacing
            onImplicitHeightChanged: App.island.stripsHeight = implicitHeight
        }
    }

    Item {
        y: stripsArea.height > 0 ? stripsArea.height + stack.spacing : 0
        width: parent.width
        height: Math.max(0, stack.roomAboveFooter - y)
        visible: height >= 24 // with less room, not even the tabs would fit

        PaneView {
            // Doesn't depend on `sideColumn.visible`, or the lists would be laid out anew each time the island opens
            // and closes.
            width: parent.width - (sideColumn.hasContent ? sideColumn.width + 10 : 0)
            height: parent.height
            visible: !App.island.showSettings
        }

        AgentSideColumn {
            id: sideColumn

            anchors.right: parent.right
            height: parent.height
            visible: hasContent && !App.island.showSettings
        }

        // Named by its file, so that none of the settings' files is read before they are opened.
        Loader {
            id: settingsPage

            objectName: "settingsPage"
            anchors.fill: parent
            active: App.island.showSettings
            source: "../Settings/Frame/SettingsPaneView.qml"
        }
    }

    FooterRow {
        x: 6
        y: parent.height - height
        width: parent.width - 12
        height: IslandLayout.footerLineHeight
    }
}
