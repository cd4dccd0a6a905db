pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

PlainButton {
    id: button

    required property subagentsChip chip

    text: chip.summary
    help: chip.help
    leftPadding: chip.hasParent ? 20 : 12
    rightPadding: 12
    verticalPadding: 7
    radius: 10
    hoverLight: 0.035
    fill: Qt.alpha(IslandPalette.violet, chip.emphasized ? 0.14 : 0.08)
    borderColor: Qt.alpha(IslandPalette.violet, chip.emphasized ? 0.35 : 0.22)
    borderWidth: 1

    contentItem: RowLayout {
        spacing: 6

        Symbol {
            name: "arrow.triangle.branch"
            size: 9
            color: Qt.alpha(IslandPalette.violet, button.chip.emphasized ? 0.95 : 0.65)
        }
        RowLayout {
            Layout.fillWidth: false
            spacing: 3

            Repeater {
                model: button.chip.pips

                SessionStatusDot {
                    required property int modelData

                    size: 5
                    activity: modelData
                    opacity: button.chip.emphasized ? 1 : 0.65
                }
            }
            IslandText {
                visible: button.chip.beyondPips > 0
                text: "+" + button.chip.beyondPips
                size: 8
                weight: Font.Bold
                monospaced: true
                color: IslandPalette.cardFaintInk
            }
        }
        SessionLabel {
            Layout.fillWidth: true
            Layout.maximumWidth: Math.ceil(implicitWidth)
            text: button.text
            size: 10
            weight: Font.Medium
            color: button.chip.emphasized ? IslandPalette.cardInk : IslandPalette.cardFaintInk
            // Keeps the counts at the end of the text, which matter more than a long name.
            elide: Text.ElideMiddle
        }
        SessionTag {
            visible: button.chip.stale
            text: "SAVED"
            compact: true
            color: IslandPalette.blue
        }
        Item {
            Layout.fillWidth: true
        }
        Symbol {
            name: "chevron.down"
            size: 8
            color: Qt.alpha(IslandPalette.violet, 0.7)
        }
    }
}
