import QtQuick
import Brillhaven

SettingsTextButton {
    required property KeyField key

    text: "Clear"
    color: IslandPalette.textMuted
    onClicked: key.clear()
}
