import QtQuick
import Brillhaven

/// A favourite voice or a gender, to be chosen with one press.
SettingsButton {
    id: capsule

    required property bool isSelected

    width: measure.advanceWidth + 2 * horizontalPadding + 1
    height: 21
    horizontalPadding: 10
    radius: height / 2
    fill: isSelected ? Qt.alpha(IslandPalette.accentLive, 0.28) : IslandPalette.white(0.04)
    Accessible.selected: isSelected

    TextMetrics {
        id: measure

        font: label.font
        text: capsule.text
    }

    contentItem: SettingsText {
        id: label

        text: capsule.text
        size: 10
        weight: Font.DemiBold
        color: capsule.isSelected ? IslandPalette.textPrimary : IslandPalette.textMuted
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: 8
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        Accessible.ignored: true
    }
}
