import QtQuick
import Brillhaven

/// A title that opens to show its one child, which exists only while it is open.
SettingsColumn {
    id: fold

    required property SettingsPaneChrome frame
    required property string title
    /// "settings-" and the name of the section whose reveal opens it.
    required property string anchor
    default property Component content

    readonly property var openFolds: frame.openFolds
    readonly property bool expanded: openFolds.includes(anchor)

    objectName: anchor
    spacing: 8

    SettingsButton {
        objectName: "foldHeader"
        width: fold.width
        height: 22
        text: fold.title
        radius: 6
        Accessible.description: fold.expanded ? "Open" : "Closed"
        onClicked: fold.frame.toggleFold(fold.anchor)

        Symbol {
            x: 2
            anchors.verticalCenter: parent.verticalCenter
            name: fold.expanded ? "chevron.down" : "chevron.right"
            size: 9
            color: IslandPalette.textSecondary
        }

        SettingsText {
            x: 20
            anchors.verticalCenter: parent.verticalCenter
            text: fold.title
            weight: Font.DemiBold
            color: IslandPalette.textSecondary
            Accessible.ignored: true
        }
    }

    SettingsLoader {
        active: fold.expanded
        content: fold.content
    }
}
