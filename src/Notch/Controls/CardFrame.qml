import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// A rounded card around its `contentItem`, which gives it its size.
T.Control {
    id: card

    property color fill: IslandPalette.cardFill
    property color borderColor: IslandPalette.faded(IslandPalette.hairline, 0.7)
    property real borderWidth: 1
    property real radius: 12

    implicitWidth: Math.ceil(implicitContentWidth + leftPadding + rightPadding)
    implicitHeight: Math.ceil(implicitContentHeight + topPadding + bottomPadding)
    horizontalPadding: 12
    verticalPadding: 9

    background: Rectangle {
        radius: card.radius
        color: card.fill

        InnerBorder {
            radius: card.radius
            lineColor: card.borderColor
            lineWidth: card.borderWidth
        }
    }
}
