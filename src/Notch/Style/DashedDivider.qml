pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A fine dashed line through the item's width.
Item {
    id: divider

    property color color: IslandPalette.white(0.15)
    property real lineWidth: 0.5
    property int dash: 4
    property int gap: 3

    /// At least a pixel, and fainter instead: a thinner line would appear and vanish with its place.
    readonly property real drawnWidth: Math.max(lineWidth, 1 / Screen.devicePixelRatio)

    implicitHeight: 1

    Repeater {
        model: Math.max(0, Math.ceil(divider.width / (divider.dash + divider.gap)))

        Rectangle {
            required property int index

            x: index * (divider.dash + divider.gap)
            y: Math.floor(divider.height / 2)
            width: Math.min(divider.dash, divider.width - x)
            height: divider.drawnWidth
            color: IslandPalette.faded(divider.color, divider.lineWidth / divider.drawnWidth)
        }
    }
}
