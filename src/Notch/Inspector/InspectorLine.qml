import QtQuick
import Brillhaven

/// An empty one takes no room.
IslandText {
    width: parent?.width ?? 0
    visible: text !== ""
    size: 10
    wrapMode: Text.Wrap
    elide: Text.ElideNone
}
