import QtQuick
import Brillhaven

/// The orb while the assistant or an agent is at work; otherwise a status dot or the ambient bubbles.
Item {
    id: presence

    property int mood: ThinkingOrbStates.ThinkingOrbState.None
    property alias agentIDs: orb.agentIDs
    property real size: 28
    property color statusAccent: IslandPalette.green
    property bool keepsAmbientBubbles: false
    /// Moving bubbles draw the whole window at each step, so they should move only under the pointer.
    property alias movesAmbientBubbles: bubbles.animated
    property alias movesEmptyOrb: orb.animated
    /// True while the orb moves only for its looks, so that a screen reader ignores it.
    property bool isResting: false

    readonly property bool hasMood: mood !== ThinkingOrbStates.ThinkingOrbState.None
    readonly property bool isIdle: !hasMood && orb.isEmpty
    property int lastMood: ThinkingOrbStates.ThinkingOrbState.Working

    implicitWidth: isIdle && !keepsAmbientBubbles ? dot.width : size
    implicitHeight: implicitWidth
    onMoodChanged: if (mood !== ThinkingOrbStates.ThinkingOrbState.None) lastMood = mood

    ThinkingOrbView {
        id: orb

        anchors.centerIn: parent
        width: Math.round(presence.size)
        height: width
        mood: presence.hasMood ? presence.mood
                               : presence.keepsAmbientBubbles ? ThinkingOrbStates.ThinkingOrbState.Breathing
                                                              : presence.lastMood
        opacity: presence.isIdle ? 0 : 1
        visible: opacity > 0
        Accessible.role: Accessible.Animation
        Accessible.name: label
        Accessible.ignored: presence.isResting

        Behavior on opacity {
            Motion { time: 180 }
        }
    }

    AmbientThinkingBubbles {
        id: bubbles

        anchors.fill: orb
        visible: presence.isIdle && presence.keepsAmbientBubbles
        Accessible.role: Accessible.Graphic
        Accessible.name: "Ambient floating bubbles"
    }

    StatusDot {
        id: dot

        anchors.centerIn: parent
        color: presence.statusAccent
        visible: presence.isIdle && !presence.keepsAmbientBubbles
    }
}
