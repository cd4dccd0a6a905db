import QtQuick
import Brillhaven

Item {
    id: wing

    required property real notchHeight

    implicitWidth: 32
    implicitHeight: Math.min(Math.max(notchHeight - 4, 22), 32)

    Rectangle {
        anchors.centerIn: parent
        width: wing.height
        height: width
        radius: width / 2
        color: IslandPalette.white(0.04)

        ThinkingOrbPresence {
            anchors.centerIn: parent
            size: 0.88 * wing.height
            mood: IslandActivity.activeThinkingOrb
            agentIDs: App.sessions.activeThinkingAgentIDs
            statusAccent: IslandActivity.statusAccent
            keepsAmbientBubbles: true
            movesAmbientBubbles: help.hovered
        }

        HelpTip {
            id: help

            text: IslandActivity.orbHelp
        }
    }

    Symbol {
        anchors.right: parent.right
        visible: AppUpdateService.isOutdated
        name: "arrow.down.circle.fill"
        size: 9
        color: IslandPalette.green
        Accessible.role: Accessible.Graphic
        Accessible.name: "Update ready"

        HelpTip { text: "Update ready — expand to download" }
    }
}
