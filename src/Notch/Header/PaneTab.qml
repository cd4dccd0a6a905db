import QtQuick
import Brillhaven

PlainButton {
    id: tab

    required property bool isSelected
    required property int count
    property bool showsCount: count > 0
    /// Draws the user's attention, so that this tab is chosen.
    property bool pulses: false

    horizontalPadding: 8
    verticalPadding: 4
    radius: 6
    fill: IslandPalette.white(isSelected ? 0.1 : 0)
    hoverLight: isSelected ? 0 : 0.05
    spokenRole: Accessible.PageTab
    Accessible.name: showsCount ? text + ", " + count : text
    Accessible.selected: isSelected

    contentItem: Row {
        spacing: 4

        IslandText {
            text: tab.text
            size: 12
            color: tab.isSelected ? IslandPalette.ink : IslandPalette.secondaryInk
            Accessible.ignored: true
        }

        IslandText {
            anchors.verticalCenter: parent.verticalCenter
            anchors.verticalCenterOffset: 1
            visible: tab.showsCount
            text: tab.count
            size: 9
            weight: Font.Bold
            monospaced: true
            color: tab.isSelected ? IslandPalette.secondaryInk : IslandPalette.faintInk
            Accessible.ignored: true
        }
    }

    InnerBorder {
        id: pulse

        visible: tab.pulses
        radius: tab.radius
        lineColor: IslandPalette.green

        SequentialAnimation on opacity {
            running: pulse.visible && !ReducedMotion.isOn
            loops: Animation.Infinite

            NumberAnimation { from: 0.2; to: 0.85; duration: 700; easing.type: Easing.InOutQuad }
            NumberAnimation { from: 0.85; to: 0.2; duration: 700; easing.type: Easing.InOutQuad }
        }
    }
}
