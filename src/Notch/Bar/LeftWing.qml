import QtQuick
import QtQuick.Layouts
import Brillhaven

RowLayout {
    spacing: 8

    StatusDot {
        id: dot

        objectName: "statusDot"
        visible: IslandActivity.activeThinkingOrb !== ThinkingOrbStates.ThinkingOrbState.None
        color: IslandActivity.statusAccent
        Accessible.role: Accessible.Graphic
        Accessible.name: IslandActivity.orbLabel

        InnerBorder {
            anchors.margins: -2
            radius: width / 2
            lineColor: IslandPalette.faded(dot.color, 0.45 * 0.7)
            lineWidth: 0.8
        }

        HelpTip { text: IslandActivity.orbLabel }
    }

    IslandText {
        text: "Brillhaven"
        weight: Font.DemiBold
    }

    SessionGroupingFilter {
        mode: App.sessions.sessionGroupingMode
        onChosen: mode => App.sessions.sessionGroupingMode = mode
    }
}
