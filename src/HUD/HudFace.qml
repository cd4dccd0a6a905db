import QtQuick
import Brillhaven

/// The face inside the ring. While it hops in from the side, the ring hides what lies beyond.
Item {
    id: porthole

    required property CompanionHudController hud

    layer.enabled: hud.faceOffsetX !== 0
    layer.effect: ShapeMask { maskSource: circle } // qmllint disable unqualified

    Rectangle {
        id: circle

        anchors.fill: parent
        visible: false
        radius: width / 2
    }

    AvatarFace {
        objectName: "hudFace"
        x: 3 + porthole.hud.faceScale * porthole.hud.faceOffsetX
        y: 3
        width: porthole.width - 6
        height: width
        scale: porthole.hud.faceScale
        slot: AvatarSlots.AvatarSlot.Hud
        animates: porthole.hud.faceAnimates
    }
}
