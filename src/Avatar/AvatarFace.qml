// qmllint disable unqualified
import QtQuick
import Brillhaven

/// The chosen face, of any style, in one of the places that show it: a card beside the chat, otherwise round. It
/// follows the state by itself, takes no pointer, and does nothing while it is not visible.
Item {
    id: face

    required property int slot
    /// Whether the mascot moves.
    property bool animates: true

    readonly property bool compact: slot !== AvatarSlots.AvatarSlot.Portrait
    readonly property CompanionState companion: App.companion
    readonly property int style: companion.avatarStyle

    AvatarWebView {
        id: web

        anchors.fill: parent
        visible: face.style === BrillhavenSettings.AvatarStyle.Vrm
        opacity: isBlank ? 0 : 1
        slot: face.slot
        intern: face.companion.avatarModel
        expressionEvent: App.talk.expressionEvent
        status: App.talk.status
        anim: App.talk.avatarAnim
        followsSpeech: true
        compact: face.compact
        zoom: face.compact ? face.companion.hudAvatarZoom : face.companion.avatarZoom
        offsetX: face.compact ? face.companion.hudAvatarOffsetX : face.companion.avatarOffsetX
        offsetY: face.compact ? face.companion.hudAvatarOffsetY : face.companion.avatarOffsetY
        yaw: face.compact ? face.companion.hudAvatarYaw : face.companion.avatarYaw
        pitch: face.compact ? face.companion.hudAvatarPitch : face.companion.avatarPitch
        roll: face.compact ? face.companion.hudAvatarRoll : face.companion.avatarRoll
    }

    AvatarStill {
        id: still

        objectName: "webStill"
        anchors.fill: parent
        visible: web.visible && opacity > 0
        name: web.stillModel + (face.compact ? "-head" : "-portrait")
        states: State {
            name: "gone"
            when: !web.needsStill

            PropertyChanges { still.opacity: 0 }
        }
        transitions: Transition {
            to: "gone"
            // before an imported model, the still picture of the built-in face must vanish at once
            enabled: web.intern === web.stillModel

            Motion { property: "opacity"; time: 200 }
        }
    }

    Loader {
        anchors.fill: parent
        active: face.style === BrillhavenSettings.AvatarStyle.Video
        source: "VideoAvatarView.qml"
        onLoaded: {
            item.compact = face.compact
            item.status = Qt.binding(() => App.talk.status)
        }
    }

    LiveMascotView {
        anchors.fill: parent
        visible: face.style === BrillhavenSettings.AvatarStyle.Mascot
        mayAnimate: face.animates
        lookRole: face.compact ? CompanionLookPolicy.Anchor.Hud : CompanionLookPolicy.Anchor.Island
    }
}
