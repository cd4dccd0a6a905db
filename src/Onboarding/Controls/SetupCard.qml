import QtQuick
import Brillhaven

/// A frame as wide as its parent, around a column. A `leading` and a `trailing` item may stand beside the column.
SetupCardShape {
    id: card

    default property alias content: column.data
    property alias leading: before.data
    property alias trailing: after.data
    property alias spacing: column.spacing
    property real padding: 12
    property real verticalPadding: padding
    property real gap: 10
    property bool alignsTop: false

    width: parent?.width ?? 0
    height: Math.ceil(Math.max(before.height, column.height, after.height)) + 2 * verticalPadding

    Row {
        id: before

        x: card.padding
        y: card.alignsTop ? card.verticalPadding : Math.round((card.height - height) / 2)
    }

    Column {
        id: column

        x: before.x + (before.width > 0 ? before.width + card.gap : 0)
        y: Math.round((card.height - height) / 2)
        width: after.x - x - (after.width > 0 ? card.gap : 0)
        spacing: 2
    }

    Row {
        id: after

        x: card.width - card.padding - width
        y: Math.round((card.height - height) / 2)
    }
}
