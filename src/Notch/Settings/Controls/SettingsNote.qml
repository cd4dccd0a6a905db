import QtQuick
import Brillhaven

/// Small print, on as many lines as it needs. An empty one takes no room.
SettingsText {
    width: parent?.width ?? 0
    visible: text !== ""
    size: 9
    color: IslandPalette.textFaint
    wrapMode: Text.Wrap
    elide: Text.ElideNone
}
