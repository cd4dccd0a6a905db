import QtQuick
import Brillhaven

PlainButton {
    id: button

    required property sessionHistoryButton history

    implicitHeight: Math.ceil(label.implicitHeight) + 14
    text: history.title
    help: history.help
    enabled: !history.isLoading
    opacity: down ? 0.75 : 1
    radius: 8
    hoverLight: 0.04

    Row {
        anchors.centerIn: parent
        spacing: 6

        Spinner {
            anchors.verticalCenter: parent.verticalCenter
            visible: button.history.isLoading
            color: IslandPalette.cardFaintInk
        }
        Symbol {
            height: label.height
            visible: !button.history.isLoading
            name: button.history.icon
            size: 9
            color: IslandPalette.cardFaintInk
        }
        IslandText {
            id: label

            text: button.text
            size: 10
            weight: Font.Medium
            color: IslandPalette.cardFaintInk
            Accessible.ignored: true
        }
    }
}
