import QtQuick
import Brillhaven

/// A word on a chip in a pale shade of its own colour.
IslandText {
    id: tag

    property bool compact: false

    size: compact ? 8 : 9
    weight: Font.DemiBold
    monospaced: true
    leftPadding: compact ? 4 : 6
    rightPadding: leftPadding
    topPadding: compact ? 1 : 2
    bottomPadding: topPadding

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: tag.leftPadding
        color: IslandPalette.faded(tag.color, 0.07)
    }
}
