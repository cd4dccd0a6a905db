import QtQuick
import Brillhaven

Rectangle {
    id: card

    required property string title
    required property string symbol
    default property alias content: column.data

    width: parent?.width ?? 0
    height: column.height + 16
    radius: 10
    color: IslandPalette.cardFill
    Accessible.role: Accessible.Grouping
    Accessible.name: title

    Column {
        id: column

        x: 10
        y: 8
        width: card.width - 20
        spacing: 4

        Row {
            spacing: 6

            Symbol {
                anchors.verticalCenter: parent.verticalCenter
                name: card.symbol
                size: 9
                color: IslandPalette.blue
            }
            IslandText {
                text: card.title
                weight: Font.Bold
            }
        }
    }
}
