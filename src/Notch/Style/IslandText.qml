import QtQuick
import Brillhaven

/// Plain text in the island's font: what comes from outside is never read as markup.
Text {
    /// Before the text scale.
    property real size: 11
    property real textScale: Typography.scale
    property int weight: Font.Normal
    property bool monospaced: false

    font.family: monospaced ? Typography.monospacedFamily : Typography.family
    font.pixelSize: Math.round(size * textScale)
    font.weight: weight
    font.preferShaping: !monospaced // or "!=" would be drawn as one sign
    font.hintingPreference: monospaced ? Font.PreferNoHinting : Font.PreferVerticalHinting
    color: IslandPalette.ink
    textFormat: Text.PlainText
    renderType: Text.NativeRendering
    elide: Text.ElideRight
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
