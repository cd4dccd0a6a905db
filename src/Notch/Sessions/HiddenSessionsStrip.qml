pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

CardFrame {
    id: strip

    required property hiddenSessions hidden

    signal unhide(string id)
    signal unhideAll

    horizontalPadding: 10
    verticalPadding: 6
    radius: 8
    fill: IslandPalette.white(0.04)
    borderWidth: 0

    contentItem: ColumnLayout {
        spacing: 4

        RowLayout {
            spacing: 8

            Symbol {
                name: "eye.slash"
                size: 9
                color: IslandPalette.cardFaintInk
            }
            IslandText {
                Layout.fillWidth: true
                text: "Hidden · " + strip.hidden.count
                size: 10
                weight: Font.DemiBold
                color: IslandPalette.cardSecondaryInk
            }
            TextButton {
                objectName: "unhideAll"
                text: "Unhide all"
                help: "Show all hidden sessions and projects again"
                onClicked: strip.unhideAll()
            }
        }

        Repeater {
            model: strip.hidden.listed

            HiddenSessionRow {
                required property hiddenSession modelData

                Layout.leftMargin: 4
                session: modelData
                onUnhide: strip.unhide(modelData.id)
            }
        }

        IslandText {
            Layout.leftMargin: 4
            visible: strip.hidden.unlisted > 0
            text: "+" + strip.hidden.unlisted + " more hidden"
            size: 8
            color: IslandPalette.cardFaintInk
        }
    }
}
