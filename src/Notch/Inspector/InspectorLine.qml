import QtQuick
import Brillhaven

/// A line of a card. It takes no room while it is empty.
IslandText {
    width: parent?.width ?? 0
    visible: text !== ""
    size: 10
    wrapMode: Text.Wrap
    elide: Text.ElideNone
}
