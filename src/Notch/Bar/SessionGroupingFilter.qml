import QtQuick
import Brillhaven

/// Three ways to group the session cards.
Rectangle {
    id: filter

    required property string mode

    signal chosen(string mode)

    component Option: TextButton {
        required property bool isSelected

        width: 34
        height: 22
        size: 9
        weight: Font.Bold
        monospaced: true
        color: isSelected ? IslandPalette.green : IslandPalette.secondaryInk
        fill: IslandPalette.white(isSelected ? 0.1 : 0)
        spokenRole: Accessible.RadioButton
        Accessible.name: help
        spokenChecked: isSelected

        Behavior on color {
            ColorAnimation { duration: 150; easing.type: Easing.InOutQuad }
        }

        Behavior on fill {
            ColorAnimation { duration: 150; easing.type: Easing.InOutQuad }
        }
    }

    implicitWidth: options.width
    implicitHeight: options.height
    z: 20
    radius: 4
    color: IslandPalette.white(0.05)

    InnerBorder {
        radius: filter.radius
        lineColor: IslandPalette.white(0.1)
    }

    Row {
        id: options

        Option {
            text: "ALL"
            help: "Flat session cards — no folders"
            isSelected: filter.mode === "all"
            onClicked: filter.chosen("all")
        }

        Option {
            objectName: "groupByStatus"
            text: "STA"
            help: "Group sessions by status"
            isSelected: filter.mode === "status"
            onClicked: filter.chosen("status")
        }

        Option {
            text: "CLI"
            help: "Group sessions by CLI / source"
            isSelected: filter.mode === "cli"
            onClicked: filter.chosen("cli")
        }
    }
}
