import QtQuick
import Brillhaven

/// A card without a title, whose children stand below each other without gaps.
Item {
    id: card

    default property alias content: column.data
    property alias spacing: column.spacing
    property real verticalPadding: 10

    width: parent?.width ?? 0
    height: column.height + 2 * verticalPadding

    SettingsCardShape { anchors.fill: parent }

    Column {
        id: column

        x: 12
        y: card.verticalPadding
        width: parent.width - 24
    }
}
