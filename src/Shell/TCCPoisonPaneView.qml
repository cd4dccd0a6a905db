pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Why talk is blocked, and the ways out. It scrolls when there are many copies to list.
Flickable {
    id: pane

    required property TCCPoisonWindowController controller

    component Line: SelectableText {
        width: parent.width
        size: 12
    }

    component Box: Rectangle {
        id: box

        default property alias lines: inside.data
        property real margin

        width: parent.width
        height: inside.height + 2 * margin
        radius: 6
        color: IslandPalette.white(0.05)

        Column {
            id: inside

            anchors.centerIn: parent
            width: parent.width - 2 * box.margin
            spacing: 6
        }
    }

    component ActionButton: TextButton {
        size: 12
        weight: Font.DemiBold
        color: Qt.rgba(0.04, 0.04, 0.05, 1)
        fill: IslandPalette.white(0.92)
        horizontalPadding: 12
        verticalPadding: 7
    }

    contentHeight: rows.height + 2 * rows.y
    boundsBehavior: Flickable.StopAtBounds

    Column {
        id: rows

        x: 22
        y: 22
        width: pane.width - 2 * x
        spacing: 14

        Line {
            text: "Use one Brillhaven"
            size: 22
            weight: Font.DemiBold
        }

        Line {
            text: "Talk stays off until the other copies have ended."
            size: 13
            color: IslandPalette.primaryInk
        }

        Box {
            visible: copies.count > 0
            margin: 12

            Line {
                text: "Other Brillhaven copies"
                weight: Font.DemiBold
            }

            Repeater {
                id: copies

                model: pane.controller.otherCopies
                delegate: SelectableText {
                    required property var modelData

                    width: rows.width - 24
                    text: (modelData.isRunning ? "Running · " : "") + modelData.path
                    monospaced: true
                    color: modelData.isRunning ? IslandPalette.amber : IslandPalette.secondaryInk
                }
            }
        }

        // qmllint disable unqualified
        Row {
            spacing: 10

            ActionButton {
                text: "Quit extras"
                onClicked: App.health.handleHealthStripAction(HealthStripItem.HealthStripAction.QuitExtraCopies)
            }
            ActionButton {
                text: "Recheck"
                onClicked: pane.controller.recheck()
            }
        }

        Line {
            visible: !App.health.tccTalkBlocked
            text: "Clear — Talk can run."
            weight: Font.DemiBold
            color: IslandPalette.green
        }
    }
}
