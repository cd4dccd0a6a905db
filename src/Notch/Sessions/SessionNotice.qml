import QtQuick
import Brillhaven

/// Tells for a moment why a click on a card did nothing.
IslandText {
    function say(sentence: string) {
        text = sentence
        timer.restart()
    }

    visible: timer.running
    leftPadding: 12
    rightPadding: 12
    topPadding: 6
    bottomPadding: 6
    size: 10.5
    weight: Font.Medium
    Accessible.role: Accessible.Notification

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: height / 2
        color: Qt.tint(IslandPalette.deepInk, IslandPalette.white(0.1))
        border.color: Qt.tint(color, Qt.alpha(IslandPalette.amber, 0.5))
    }

    Timer {
        id: timer

        interval: 3000
    }
}
