import QtQuick
import Brillhaven

/// A dot and a text of up to two lines. Children stand at the end of the row.
Item {
    id: row

    required property color dotColor
    required property string text
    property color color: IslandPalette.textSecondary
    property alias maximumLineCount: label.maximumLineCount
    default property alias actions: actionRow.data

    width: parent?.width ?? 0
    height: Math.max(label.height, actionRow.height)

    StatusDot {
        anchors.verticalCenter: parent.verticalCenter
        size: 7
        color: row.dotColor
    }

    SettingsText {
        id: label

        x: 13
        anchors.verticalCenter: parent.verticalCenter
        width: actionRow.x - x - 6
        text: row.text
        size: 10
        weight: Font.Medium
        color: row.color
        wrapMode: Text.Wrap
        maximumLineCount: 2

        HelpTip { text: label.truncated ? label.text : "" }
    }

    Row {
        id: actionRow

        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8
    }
}
