import QtQuick
import Brillhaven

/// A button that chooses a favourite voice or a gender.
SettingsButton {
    id: capsule

    required property bool isSelected
    /// Whether the text shrinks to a width that is given.
    property bool shrinks: false

    width: Math.ceil(implicitContentWidth) + 2 * horizontalPadding
    height: 21
    horizontalPadding: 10
    radius: height / 2
    fill: isSelected ? Qt.alpha(IslandPalette.accentLive, 0.28) : IslandPalette.white(0.04)
    spokenRole: Accessible.RadioButton
    spokenChecked: isSelected

    contentItem: SettingsText {
        text: capsule.text
        size: 10
        weight: Font.DemiBold
        color: capsule.isSelected ? IslandPalette.textPrimary : IslandPalette.textMuted
        fontSizeMode: capsule.shrinks ? Text.HorizontalFit : Text.FixedSize
        minimumPixelSize: 8
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        Accessible.ignored: true
    }
}
