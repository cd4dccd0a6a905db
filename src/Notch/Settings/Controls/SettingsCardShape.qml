import QtQuick
import Brillhaven

Rectangle {
    id: shape

    radius: 12
    color: IslandPalette.cardFill

    InnerBorder {
        radius: shape.radius
        lineColor: IslandPalette.faded(IslandPalette.cardStroke, 0.7)
    }
}
