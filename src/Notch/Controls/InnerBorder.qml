import QtQuick
import Brillhaven

/// A line inside the edge of a rounded rectangle. Its width is a whole number of pixels; a thinner line is drawn
/// fainter instead.
Rectangle {
    property color lineColor
    property real lineWidth: 1

    anchors.fill: parent
    visible: lineWidth > 0
    color: "transparent"
    border.width: Math.max(1, Math.round(lineWidth))
    border.color: IslandPalette.faded(lineColor, Math.min(1, lineWidth / border.width))
    antialiasing: true
}
