import QtQuick
import Brillhaven

SetupText {
    size: 10
    monospaced: true
    weight: Font.Medium
    color: SetupPalette.textMuted
}
