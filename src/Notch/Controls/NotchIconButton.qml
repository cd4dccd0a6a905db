import QtQuick
import Brillhaven

/// A symbol on a disc. A screen reader says its `text`, or `help` if that is empty.
PlainButton {
    id: button

    required property string systemName
    property bool emphasized: false
    property real size: 10
    property real textScale: Typography.scale
    property real diameter: 22
    property color color: emphasized ? IslandPalette.violet : IslandPalette.primaryInk

    implicitWidth: diameter
    implicitHeight: diameter
    radius: diameter / 2
    fill: emphasized ? Qt.alpha(IslandPalette.violet, 0.22) : IslandPalette.white(0.08)

    contentItem: Symbol {
        name: button.systemName
        size: button.size
        textScale: button.textScale
        color: button.color
    }
}
