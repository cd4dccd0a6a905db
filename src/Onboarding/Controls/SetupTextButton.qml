import QtQuick
import Brillhaven

/// A word to click.
TextButton {
    size: 12
    textScale: 1
    spacing: 6
    radius: 2
    color: SetupPalette.accentInfo
}
