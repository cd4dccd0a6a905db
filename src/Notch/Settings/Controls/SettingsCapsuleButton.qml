import QtQuick
import Brillhaven

SettingsTextButton {
    color: IslandPalette.textOnAccent
    fill: IslandPalette.accentLive
    radius: height / 2
    hoverLight: 0.12
    horizontalPadding: 10
}
