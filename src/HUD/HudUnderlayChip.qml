import QtQuick
import QtQuick.Layouts
import Brillhaven

/// Names the window beneath the head.
Rectangle {
    id: chip

    required property string label
    required property string labelHelp
    required property bool isLinked

    objectName: "underlayChip"
    implicitHeight: row.implicitHeight + 10
    radius: 8
    color: IslandPalette.white(0.05)

    InnerBorder {
        radius: chip.radius
        lineColor: Qt.alpha(IslandPalette.blue, 0.25)
    }

    RowLayout {
        id: row

        x: 8
        y: 5
        width: parent.width - 16
        spacing: 6

        Symbol {
            name: "macwindow"
            size: 9
            textScale: 1
            color: IslandPalette.blue
        }

        SelectableText {
            Layout.fillWidth: true
            Layout.maximumWidth: Math.ceil(implicitWidth)
            Layout.maximumHeight: 2 * cursorRectangle.height
            clip: lineCount > 2
            text: chip.label
            size: 10
            textScale: 1
            weight: Font.Medium
            color: IslandPalette.primaryInk

            HelpTip { text: chip.labelHelp }
        }

        Rectangle {
            implicitWidth: badge.implicitWidth + 10
            implicitHeight: badge.implicitHeight + 4
            visible: chip.isLinked
            radius: height / 2
            color: Qt.alpha(IslandPalette.green, 0.15)

            IslandText {
                id: badge

                anchors.centerIn: parent
                text: "linked"
                size: 8
                textScale: 1
                weight: Font.Bold
                color: IslandPalette.green
            }
        }

        Item { Layout.fillWidth: true }
    }

    HelpTip { text: "Tools target this window when you whisper" }
}
