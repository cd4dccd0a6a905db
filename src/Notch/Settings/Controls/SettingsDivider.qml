import QtQuick
import Brillhaven

Item {
    id: divider

    property real padding: 8

    width: parent?.width ?? 0
    height: 1 + 2 * padding

    Rectangle {
        y: divider.padding
        width: parent.width
        height: 1
        color: IslandPalette.white(0.06)
    }
}
