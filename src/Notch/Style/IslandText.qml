import QtQuick
import Brillhaven

/// Plain text in the island's font, never read as markup, as it may come from outside.
Text {
    /// The size at the usual text scale.
    property real size: 11
    property real textScale: Typography.scale
    property int weight: Font.Normal
    property bool monospaced: false

    font.family: monospaced ? Typography.monospacedFamily : Typography.family
    font.pixelSize: Math.round(size * textScale)
    font.weight: weight
    font.preferShaping: !monospaced // shaping would draw "!=" as one sign
    font.hintingPreference: monospaced ? Font.PreferNoHinting : Font.PreferVerticalHinting
    color: IslandPalette.ink
    textFormat: Text.PlainText
    renderType: Text.NativeRendering
    elide: Text.ElideRight
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
