import QtQuick
import QtQuick.Layouts
import Brillhaven

RowLayout {
    id: row

    required property hiddenSession session

    signal unhide

    spacing: 6

    SessionLabel {
        Layout.fillWidth: true
        Layout.maximumWidth: Math.ceil(implicitWidth)
        text: row.session.title
        size: 10
        color: IslandPalette.cardFaintInk
    }
    IslandText {
        text: row.session.sourceLabel
        size: 8
        weight: Font.Medium
        monospaced: true
        color: IslandPalette.faded(IslandPalette.cardFaintInk, 0.8)
    }
    Item {
        Layout.fillWidth: true
    }
    TextButton {
        objectName: "unhide"
        text: "Show"
        help: "Show " + row.session.title + " again"
        size: 9
        color: IslandPalette.green
        Accessible.name: help
        onClicked: row.unhide()
    }
}
