import QtQuick
import QtQuick.Layouts
import Brillhaven

CardFrame {
    id: toolbar

    required property sessionSelection selection

    signal selectAll
    signal hideSelected

    horizontalPadding: 10
    verticalPadding: 6
    radius: 8
    fill: IslandPalette.white(0.05)
    borderWidth: 0

    contentItem: ColumnLayout {
        spacing: 6

        RowLayout {
            spacing: 8

            IslandText {
                Layout.fillWidth: true
                text: toolbar.selection.count + " selected"
                size: 10
                weight: Font.DemiBold
                color: IslandPalette.cardSecondaryInk
            }
            TextButton {
                objectName: "selectAll"
                text: "All"
                help: "Select all visible sessions"
                enabled: toolbar.selection.hasCandidates
                onClicked: toolbar.selectAll()
            }
            TextButton {
                objectName: "hideSelected"
                text: "Hide"
                help: "Hide selected sessions from the island"
                enabled: toolbar.selection.count > 0
                opacity: 1
                weight: Font.Bold
                color: enabled ? IslandPalette.red : IslandPalette.cardFaintInk
                onClicked: toolbar.hideSelected()
            }
        }
        IslandText {
            Layout.fillWidth: true
            text: "Tap cards to multi-select · context menu for rename / hide project"
            size: 8
            color: IslandPalette.cardFaintInk
            wrapMode: Text.Wrap
        }
    }
}
