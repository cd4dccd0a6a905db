import QtQuick
import Brillhaven

/// How the last action on a key ended.
SettingsNote {
    required property KeyField key

    text: key.message
    color: IslandPalette.accentInfo
}
