import QtQuick
import Brillhaven

/// The island's outline with its fill, and the voice glow around it.
Item {
    id: backdrop

    required property bool expanded
    required property real notchHeight
    required property bool isStrip

    readonly property bool isGlass: expanded && IslandPalette.isGlass

    IslandVoiceGlowBorderHost {
        anchors.fill: parent
        visible: !backdrop.isStrip && (backdrop.expanded || IslandActivity.voiceActivityActive)
        topExtension: outline.topExtension
        bottomRadius: outline.bottomRadius
        minHeight: outline.minHeight
        userActive: IslandActivity.voiceInputActive
        herActive: App.talk.status === AgentStatuses.AgentStatus.Speaking
        thinking: App.talk.status === AgentStatuses.AgentStatus.Thinking
                  || App.talk.status === AgentStatuses.AgentStatus.Tooling
    }

    IslandOutline {
        id: outline

        anchors.fill: parent
        topExtension: IslandLayout.topExtension(backdrop.expanded)
        bottomRadius: IslandLayout.bottomRadius(backdrop.expanded)
        minHeight: backdrop.isStrip ? 0 : backdrop.notchHeight
        // Nearly opaque glass: texts of the windows beneath are not blurred, and would run into the island's.
        color: backdrop.isStrip ? IslandActivity.stripColor
               : backdrop.expanded ? IslandPalette.faded(IslandPalette.deepInk, backdrop.isGlass ? 0.96 : 1) : "black"
        // The strip's edge shows on a desktop that is as grey as itself.
        rimColor: backdrop.isStrip ? "black" : IslandPalette.white(backdrop.isGlass ? 0.18 : 0)
    }
}
