import QtQuick
import Brillhaven

/// The used part of an allowance. The bar turns orange, then red, when little is left.
Rectangle {
    id: bar

    required property real fraction
    required property color normalColor

    width: 36
    height: 4
    radius: 2
    color: IslandPalette.white(0.12)

    Rectangle {
        width: bar.width * Math.max(0, Math.min(1, bar.fraction))
        height: bar.height
        radius: bar.radius
        color: bar.fraction >= 0.9 ? "#ff453a" : bar.fraction >= 0.7 ? IslandPalette.systemOrange : bar.normalColor
        opacity: 0.85
    }
}
