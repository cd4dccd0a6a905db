import QtQuick
import Brillhaven

SettingsTextButton {
    color: enabled ? IslandPalette.textOnAccent : IslandPalette.textPrimary
    fill: enabled ? IslandPalette.accentLive : Qt.alpha(IslandPalette.accentLive, 0.35)
    radius: height / 2
    hoverLight: 0.12
    horizontalPadding: 10
}
