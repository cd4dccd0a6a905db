import QtQuick
import Brillhaven

/// Tells for a moment why a click on a card did nothing.
IslandText {
    id: notice

    function say(sentence: string) {
        text = sentence
        timer.restart()
    }

    visible: timer.running
    width: Math.min(implicitWidth, parent.width - 16)
    wrapMode: Text.Wrap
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
        radius: Math.min(height / 2, 12)
        color: Qt.tint(IslandPalette.deepInk, IslandPalette.white(0.1))
        border.color: Qt.tint(color, Qt.alpha(IslandPalette.amber, 0.5))
    }

    Timer {
        id: timer

        interval: Math.max(3000, 50 * notice.text.length) // long enough to read it
    }
}
