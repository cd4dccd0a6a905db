import QtQuick
import Brillhaven

/// A column on a rounded card, as wide as the feed. It never asks for the natural width of its texts, which would lay
/// them out twice.
Item {
    id: card

    default property alias content: column.data
    property alias spacing: column.spacing
    readonly property real contentWidth: column.width
    property color fill
    /// Laid over the fill.
    property color tint: "transparent"
    property color borderColor
    property real horizontalPadding: 12
    property real verticalPadding: 10

    implicitHeight: Math.ceil(column.height) + 2 * verticalPadding
    Accessible.role: Accessible.Grouping

    Rectangle {
        x: 4
        width: card.width - 8
        height: card.height
        radius: 12
        color: card.fill

        InnerBorder {
            radius: 12
            color: card.tint
            lineColor: card.borderColor
        }

        Column {
            id: column

            x: card.horizontalPadding
            y: card.verticalPadding
            width: parent.width - 2 * x
        }
    }
}
