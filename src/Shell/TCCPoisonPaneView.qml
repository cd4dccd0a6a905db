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
            text: "Talk stays off until extra copies are gone and this Mac uses /Applications/Brillhaven.app only."
            size: 13
            color: IslandPalette.primaryInk
        }

        Column {
            width: parent.width
            spacing: 4

            Line {
                text: "This copy is requesting"
                weight: Font.DemiBold
            }

            Line {
                text: pane.controller.requestingPath
                monospaced: true
            }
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

        Line {
            visible: pane.controller.runsElsewhere
            text: "This process is not /Applications/Brillhaven.app. Open that copy and quit this one."
            color: IslandPalette.amber
        }

        Line {
            text: "Permissions stuck after an update? Copy the reset commands, run them in Terminal, then turn "
                  + "Brillhaven back on in System Settings. Confirm the row is /Applications/Brillhaven.app."
            color: IslandPalette.primaryInk
        }

        Box {
            margin: 10

            Line {
                text: pane.controller.resetCommands
                size: 11
                monospaced: true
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
                text: "Copy reset commands"
                onClicked: App.health.handleHealthStripAction(HealthStripItem.HealthStripAction.CopyTCCReset)
            }

            ActionButton {
                text: "Open Settings"
                onClicked: pane.controller.openSettings()
            }
        }

        Row {
            spacing: 10

            ActionButton {
                text: "Open /Applications"
                onClicked: App.health.handleHealthStripAction(HealthStripItem.HealthStripAction.OpenApplications)
            }

            ActionButton {
                text: "Show extras"
                onClicked: App.health.handleHealthStripAction(HealthStripItem.HealthStripAction.RevealExtraCopies)
            }

            ActionButton {
                text: "Recheck"
                onClicked: pane.controller.recheck()
            }
        }

        Line {
            visible: !App.health.tccTalkBlocked
            text: "Clear — Talk can run from /Applications/Brillhaven.app."
            weight: Font.DemiBold
            color: IslandPalette.green
        }
    }
}
