import QtQuick
import Brillhaven

/// A symbol that fits text of the same `size`. `SymbolNames` has the names.
Item {
    id: symbol

    property string name
    property real size: 10
    property real textScale: Typography.scale
    property color color: IslandPalette.primaryInk

    // The font's glyphs leave a margin in their square. An even side keeps them centred in round buttons.
    implicitWidth: 2 * Math.round(0.65 * size * textScale)
    implicitHeight: implicitWidth

    Text {
        anchors.centerIn: parent
        text: SymbolNames.ligature(symbol.name)
        font.family: Typography.symbolFamily
        font.pixelSize: 2 * Math.round(symbol.implicitWidth * SymbolNames.enlargement(symbol.name) / 2)
        font.hintingPreference: Font.PreferNoHinting
        color: symbol.color
        textFormat: Text.PlainText
        renderType: Text.NativeRendering
    }
}
