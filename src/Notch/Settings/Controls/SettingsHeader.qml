import QtQuick
import Brillhaven

/// The title above a card or section.
SettingsText {
    width: parent?.width ?? 0
    visible: text !== ""
    leftPadding: 2
    rightPadding: 2
    size: 9
    weight: Font.Bold
    monospaced: true
    color: IslandPalette.textFaint
    font.capitalization: Font.AllUppercase
    font.letterSpacing: 0.4
    Accessible.role: Accessible.Heading
}
