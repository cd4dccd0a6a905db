import QtQuick
import Brillhaven

/// A word to click, with a symbol before it if it has one.
PlainButton {
    id: button

    property string symbol
    property real size: 10
    property real symbolSize: size
    property real textScale: Typography.scale
    property int weight: Font.DemiBold
    property bool monospaced: false
    property color color: IslandPalette.blue

    /// The word itself lights up under the pointer if there is no fill that could.
    readonly property color shownColor: hovered && enabled && fill.a === 0 ? Qt.tint(color, IslandPalette.white(0.3))
                                                                           : color

    implicitWidth: Math.ceil(row.implicitWidth) + leftPadding + rightPadding
    implicitHeight: Math.ceil(label.implicitHeight) + topPadding + bottomPadding
    spacing: 4
    hoverLight: 0

    Row {
        id: row

        anchors.centerIn: parent
        spacing: button.spacing

        Symbol {
            height: label.height
            visible: name !== ""
            name: button.symbol
            size: button.symbolSize
            textScale: button.textScale
            color: button.shownColor
        }

        IslandText {
            id: label

            text: button.text
            size: button.size
            textScale: button.textScale
            weight: button.weight
            monospaced: button.monospaced
            color: button.shownColor
            Accessible.ignored: true
        }
    }
}
