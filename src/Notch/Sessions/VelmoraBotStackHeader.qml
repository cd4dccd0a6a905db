import QtQuick
import QtQuick.Layouts
import Brillhaven

PlainButton {
    id: button

    required property workspaceHeader header

    text: header.title
    help: header.help
    horizontalPadding: 12
    verticalPadding: 8
    radius: 10
    hoverLight: 0.035
    fill: Qt.alpha(IslandPalette.violet, header.emphasized ? 0.14 : 0.08)

    contentItem: RowLayout {
        spacing: 6

        Symbol {
            name: "square.stack.3d.up"
            size: 13
            color: IslandPalette.violet
        }
        ColumnLayout {
            Layout.rightMargin: 4
            spacing: 3

            SessionLabel {
                Layout.fillWidth: true
                text: button.text
                weight: Font.DemiBold
                color: IslandPalette.cardInk
            }
            SessionLabel {
                Layout.fillWidth: true
                visible: text !== ""
                text: button.header.path
                size: 9
                monospaced: true
                elide: Text.ElideMiddle
                color: IslandPalette.cardFaintInk
            }
            IslandText {
                text: button.header.counts
                size: 9
                weight: Font.Medium
                color: IslandPalette.cardSecondaryInk
            }
        }
        Symbol {
            name: button.header.expanded ? "chevron.up" : "chevron.down"
            size: 9
            color: IslandPalette.cardFaintInk
        }
    }
}
