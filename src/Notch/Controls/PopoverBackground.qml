pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The ground of all popovers and menus. It is opaque, since anything may lie beneath.
PopoverArea {
    id: area

    readonly property color fill: Qt.tint(IslandPalette.deepInk, IslandPalette.white(0.075))

    radius: 10

    // A shadow that needs no GPU.
    Repeater {
        model: 6

        Rectangle {
            required property int index
            readonly property int spread: 1 + 1.5 * index

            x: -spread
            y: -spread + index / 2
            width: area.width + 2 * spread
            height: area.height + 2 * spread
            radius: area.radius + spread
            color: Qt.rgba(0, 0, 0, 0.075 - 0.011 * index)
        }
    }

    Rectangle {
        anchors.fill: parent
        radius: area.radius
        color: area.fill
        border.color: Qt.tint(area.fill, IslandPalette.white(IslandPalette.isGlass ? 0.16 : 0.1))
    }
}
