import QtQuick
import Brillhaven

/// The tools of the last turn, in the order of their use.
Flickable {
    id: strip

    required property var tools

    readonly property string help: "Tools used this turn: " + tools.join(" · ")

    implicitHeight: chips.height
    contentWidth: chips.width
    flickableDirection: Flickable.HorizontalFlick
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    Accessible.role: Accessible.StaticText
    Accessible.name: help

    Row {
        id: chips

        spacing: 4

        HelpTip { text: strip.help }

        Repeater {
            model: strip.tools

            IslandText {
                required property string modelData

                text: modelData
                size: 8
                weight: Font.Medium
                monospaced: true
                color: Qt.alpha(IslandPalette.violet, 0.95)
                padding: 2
                leftPadding: 6
                rightPadding: 6
                Accessible.ignored: true

                Rectangle {
                    anchors.fill: parent
                    z: -1
                    radius: height / 2
                    color: Qt.alpha(IslandPalette.violet, 0.12)
                }
            }
        }
    }
}
