import QtQuick
import Brillhaven

/// A ring around its parent, to be shown while that has the keyboard's focus.
Rectangle {
    /// The radius of the parent's corners.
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
