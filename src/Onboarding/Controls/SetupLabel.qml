import QtQuick
import Brillhaven

/// A symbol and a few words, usually for something that is all right.
Row {
    id: label

    required property string text
    property string symbol: "checkmark.circle.fill"
    property real size: 12
    property int weight: Font.DemiBold
    property color color: SetupPalette.accentLive
    property color symbolColor: color
    property alias isNews: note.isNews

    width: parent?.width ?? 0
    visible: text !== ""
    spacing: 6

    Symbol {
        name: label.symbol
        size: label.size
        textScale: 1
        color: label.symbolColor
    }

    SetupNote {
        id: note

        width: label.width - x
        text: label.text
        size: label.size
        weight: label.weight
        color: label.color
    }
}
