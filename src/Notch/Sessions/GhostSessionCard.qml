import QtQuick
import Brillhaven

/// An empty card that fills the list while there are few sessions.
Rectangle {
    id: ghost

    component Bar: Rectangle {
        property real light: 0.05

        height: 7
        radius: height / 2
        color: IslandPalette.white(light)
    }

    implicitHeight: 88
    radius: 12
    color: IslandPalette.white(0.02)
    Accessible.ignored: true

    Column {
        x: 12
        width: ghost.width - 24
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8

        Item {
            width: parent.width
            height: 8

            Bar { width: 7; light: 0.08; y: 0.5 }
            Bar { x: 13; width: 92; height: 8; light: 0.07 }
            Bar { width: 34; anchors.right: parent.right }
        }
        Bar { width: 168 }
        Bar { width: 128; light: 0.04 }
    }

    DashedBorder {
        anchors.fill: parent
        radius: ghost.radius
        color: IslandPalette.faded(IslandPalette.faintInk, 0.55)
    }
}
