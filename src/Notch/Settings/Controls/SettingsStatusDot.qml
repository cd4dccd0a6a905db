import QtQuick
import Brillhaven

/// A pill that says whether something is ready.
Rectangle {
    id: pill

    required property bool ok
    required property string label
    property color dotColor: ok ? IslandPalette.accentLive : IslandPalette.accentWarn

    implicitWidth: Math.ceil(text.x + text.implicitWidth) + 8
    implicitHeight: Math.ceil(text.implicitHeight) + 8
    radius: height / 2
    color: IslandPalette.white(0.06)
    Accessible.role: Accessible.StaticText
    Accessible.name: label
    Accessible.description: ok ? "Ready" : "Not ready"

    InnerBorder {
        radius: pill.radius
        lineColor: IslandPalette.white(0.06)
    }

    StatusDot {
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        color: pill.dotColor
    }

    SettingsText {
        id: text

        x: 19
        anchors.verticalCenter: parent.verticalCenter
        text: pill.label
        size: 9
        weight: Font.Medium
        color: IslandPalette.textSecondary
        Accessible.ignored: true
    }
}
