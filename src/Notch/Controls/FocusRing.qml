import QtQuick
import Brillhaven

/// Shows around its parent that the keys go there.
Rectangle {
    /// Of the parent's corners.
    property real innerRadius: 0

    anchors.fill: parent
    anchors.margins: -2
    z: 1
    radius: innerRadius + 2
    color: "transparent"
    border.color: Qt.alpha(IslandPalette.blue, 0.85)
    border.width: 2
    antialiasing: true
}
