import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: strip

    required property string line

    signal cancelled

    verticalPadding: 5

    contentItem: RowLayout {
        spacing: 8
        Accessible.role: Accessible.Grouping
        Accessible.name: strip.line

        Symbol {
            name: "timer"
            color: IslandPalette.blue
        }

        IslandText {
            Layout.fillWidth: true
            text: strip.line
            size: 10
            weight: Font.DemiBold
            elide: Text.ElideMiddle
            maximumLineCount: 1
            horizontalAlignment: Text.AlignLeft
        }

        TextButton {
            objectName: "cancelTimer"
            text: "Cancel"
            help: "Cancel this timer"
            size: 9
            weight: Font.Bold
            color: IslandPalette.secondaryInk
            onClicked: strip.cancelled()
        }
    }
}
