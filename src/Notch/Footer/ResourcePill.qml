import QtQuick
import Brillhaven

Row {
    id: pill

    required property resourceReadout readout
    required property bool isMeter

    readonly property bool isHigh: readout.band === ResourceReadout.UsageBand.High // qmllint disable unqualified
    readonly property bool isMedium: readout.band === ResourceReadout.UsageBand.Medium // qmllint disable unqualified

    visible: readout.isPresent
    spacing: 4
    Accessible.role: Accessible.StaticText
    Accessible.name: readout.name
    Accessible.description: readout.value

    IslandText {
        anchors.verticalCenter: parent.verticalCenter
        text: pill.readout.name
        size: pill.isMeter ? 7 : 8
        weight: pill.isMeter ? Font.DemiBold : Font.Medium
        color: IslandPalette.faintInk
        Accessible.ignored: true
    }

    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: 32
        height: 4
        visible: pill.isMeter
        radius: 2
        color: IslandPalette.white(0.06)

        Rectangle {
            width: pill.isMeter ? Math.max(2, Math.round(parent.width * pill.readout.fraction)) : 2
            height: parent.height
            radius: 2
            color: Qt.alpha(pill.isHigh ? IslandPalette.red : pill.isMedium ? IslandPalette.peach : IslandPalette.green, 0.28)

            Behavior on width {
                Motion { time: 300; easing.type: Easing.OutCubic }
            }

            Behavior on color {
                enabled: pill.isMeter

                ColorAnimation { duration: 250; easing.type: Easing.OutCubic }
            }
        }
    }

    IslandText {
        text: pill.isMeter ? pill.readout.value : pill.readout.percentLabel
        size: pill.isMeter ? 10 : 9
        weight: Font.Medium
        monospaced: true
        color: pill.isHigh && !pill.isMeter ? IslandPalette.primaryInk : IslandPalette.secondaryInk
        Accessible.ignored: true
    }

    HelpTip { text: pill.readout.name + " " + pill.readout.value }
}
