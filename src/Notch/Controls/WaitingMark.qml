import QtQuick
import Brillhaven

/// Shown in small places while a question waits for the user's answer.
Rectangle {
    id: mark

    objectName: "waitingMark"
    visible: App.chat.islandConfirm !== undefined
    implicitWidth: 16
    implicitHeight: implicitWidth
    radius: width / 2
    color: IslandPalette.amber
    Accessible.role: Accessible.Graphic
    Accessible.name: "A question waits for your answer"

    Symbol {
        anchors.centerIn: parent
        name: "hand.raised.fill"
        size: 0.62 * mark.width
        textScale: 1
        color: IslandPalette.deepInk
    }
}
