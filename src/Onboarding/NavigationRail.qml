pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The steps of the setup. The user can go back to earlier ones.
Rectangle {
    id: rail

    required property SetupFramePage frame
    readonly property int current: frame.currentCrumb

    width: 216
    color: SetupPalette.railFill
    onCurrentChanged: list.scrollTo(38 * current + 21 - list.height / 2)

    SetupHairline {
        x: rail.width
        width: 1
        height: rail.height
    }

    Column {
        id: head

        x: 24
        y: 24
        spacing: 36

        Row {
            spacing: 10

            Item {
                anchors.verticalCenter: parent.verticalCenter
                width: 25
                height: 14
                clip: true

                Rectangle {
                    y: -radius
                    width: parent.width
                    height: parent.height + radius
                    radius: 5
                    color: SetupPalette.textPrimary
                }
            }

            SetupText {
                text: "Brillhaven"
                size: 16
                weight: Font.Medium
                font.letterSpacing: -0.5
            }
        }

        SetupCaption {
            text: "SET UP YOUR COMPUTER"
            weight: Font.Normal
            font.letterSpacing: 1
        }
    }

    SetupScroll {
        id: list

        x: 24
        y: head.y + head.height + 18
        width: rail.width - 48
        height: foot.y - 24 - y

        SettingsColumn {
            spacing: 2

            Repeater {
                model: rail.frame.crumbs.length

                NavigationRow {
                    required property int index

                    number: index + 1
                    text: rail.frame.crumbs[index] ?? ""
                    isCurrent: index === rail.current
                    isDone: index < rail.current
                    onClicked: rail.frame.goToCrumb(index)
                }
            }
        }
    }

    SetupHairline {
        id: foot

        x: list.x
        y: rail.height - 25
        width: list.width
    }
}
