import QtQuick
import Brillhaven

/// Small print, on as many lines as it needs. It takes no room while it is empty.
SettingsText {
    width: parent?.width ?? 0
    visible: text !== ""
    size: 9
    color: IslandPalette.textFaint
    wrapMode: Text.Wrap
    elide: Text.ElideNone
}
