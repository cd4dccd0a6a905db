import QtQuick
import Brillhaven

/// A word to click, as high as a capsule beside it. Like a `SettingsButton`, it takes the focus.
TextButton {
    focusPolicy: Qt.StrongFocus
    verticalPadding: 5
    color: IslandPalette.accentInfo
}
