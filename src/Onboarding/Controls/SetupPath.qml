import QtQuick
import Brillhaven

/// A path or command that the user may want to copy.
SelectableText {
    width: parent?.width ?? 0
    monospaced: true
    font.pixelSize: 11
    color: SetupPalette.textMuted
}
