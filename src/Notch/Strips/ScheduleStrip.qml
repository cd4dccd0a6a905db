import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: strip

    required property string timer
    required property string line
    property string formerTimer

    signal cancelled

    verticalPadding: 5
    onTimerChanged: {
        if (formerTimer !== "")
            change.restart()
        formerTimer = timer
    }

    // Whoever clicks just as a timer ends doesn't mean the next one.
    Timer {
        id: change

        interval: 1000
    }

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
            enabled: !change.running
            onClicked: strip.cancelled()
        }
    }
}
