import QtQuick
import Brillhaven

/// The companion's face, with what it is doing written across the bottom.
Rectangle {
    id: card

    required property string caption

    radius: 12
    color: IslandPalette.cardFill

    AvatarFace {
        anchors.fill: parent
        slot: AvatarSlots.AvatarSlot.Portrait // qmllint disable unqualified
    }

    // Already dark where the words begin, since the face may wear white.
    Rectangle {
        id: ground

        readonly property real fade: 24

        anchors.fill: words
        anchors.topMargin: -fade
        visible: words.visible
        radius: card.radius
        gradient: Gradient {
            GradientStop { position: 0; color: "transparent" }
            GradientStop { position: ground.fade / ground.height; color: Qt.rgba(0, 0, 0, 0.55) }
            GradientStop { position: 1; color: Qt.rgba(0, 0, 0, 0.72) }
        }
    }

    StatusText {
        id: words

        anchors.bottom: parent.bottom
        width: parent.width
        visible: text !== ""
        message: card.caption
        weight: Font.Medium
        monospaced: true
        color: IslandPalette.white(0.88)
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        maximumLineCount: 4
        padding: 6
        leftPadding: 8
        rightPadding: 8

        HelpTip {
            text: words.truncated ? card.caption : ""
            standsBeside: true
        }
    }

    InnerBorder {
        radius: card.radius
        lineColor: IslandPalette.hairline
    }
}
