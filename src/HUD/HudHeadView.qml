import QtQuick
import Brillhaven

/// The round head: the face, or the orb in its place, inside a ring.
Item {
    id: head

    required property CompanionHudController hud
    property rect frame
    property bool hasRoomForHelp: true

    x: frame.x
    y: frame.y
    width: frame.width
    height: frame.height
    Accessible.role: Accessible.Button
    Accessible.name: App.companion.companionName
    Accessible.description: waiting.visible ? waiting.Accessible.name : help.text
    Accessible.onPressAction: hud.toggleBubble()

    HudHeadChrome {
        anchors.fill: parent
        anchors.margins: -margin
        glow: HudModel.statusColor
    }

    HudFace {
        anchors.fill: parent
        visible: head.hud.showsFace
        hud: head.hud
    }

    ThinkingOrbPresence {
        isResting: IslandActivity.activeThinkingOrb === ThinkingOrbStates.ThinkingOrbState.None

        objectName: "hudOrb"
        anchors.centerIn: parent
        size: 0.72 * head.width
        opacity: head.hud.showsFace ? 0 : 1
        visible: opacity > 0
        mood: isResting ? ThinkingOrbStates.ThinkingOrbState.Breathing : IslandActivity.activeThinkingOrb
        agentIDs: App.sessions.activeThinkingAgentIDs
        statusAccent: HudModel.statusColor
        movesEmptyOrb: !isResting || help.hovered

        Behavior on opacity {
            Motion { time: 180 }
        }
    }

    WaitingMark {
        id: waiting

        visible: App.chat.islandConfirm !== undefined && !head.hud.isExpanded
        x: 0.61 * head.width // inside the round head, where its window ends
        y: 0.1 * head.height
        implicitWidth: 0.28 * head.width
    }

    HudDragHandle {
        anchors.fill: parent
        hud: head.hud
    }

    HelpTip {
        id: help

        text: "Floating " + App.companion.companionName + " — drag to move · two-finger swipe on face to throw · click to chat"
        mayFollowPointer: false
        isSuppressed: !head.hasRoomForHelp || head.hud.isDragging || head.hud.isExpanded
    }
}
