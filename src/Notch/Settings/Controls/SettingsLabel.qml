import QtQuick
import Brillhaven

/// The caption above a control.
SettingsNote {
    weight: Font.Medium
    color: IslandPalette.textMuted
}
