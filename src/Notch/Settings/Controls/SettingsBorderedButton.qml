import QtQuick
import Brillhaven

/// A small button that does not draw the eye.
SettingsTextButton {
    color: IslandPalette.textPrimary
    fill: IslandPalette.white(0.08)
    borderColor: IslandPalette.white(0.12)
    borderWidth: 1
    radius: 6
    hoverLight: 0.07
    horizontalPadding: 10
}
