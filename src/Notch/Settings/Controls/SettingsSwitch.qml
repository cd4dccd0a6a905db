import QtQuick
import Brillhaven

/// Always shows `isOn`: a change that is refused springs back. Without a `text`, it needs its `implicitWidth` and an
/// `Accessible.name`.
SettingsButton {
    id: control

    required property bool isOn
    property string detail

    signal switched(bool isOn)

    width: parent?.width ?? 0
    implicitWidth: track.width
    implicitHeight: Math.max(track.height, caption.height) + 4
    hoverLight: 0
    checkable: true
    checked: isOn
    Accessible.description: detail
    onClicked: {
        switched(!isOn)
        checked = Qt.binding(() => isOn)
    }

    SettingsCaption {
        id: caption

        anchors.verticalCenter: parent.verticalCenter
        width: Math.max(0, track.x - 12)
        title: control.text
        titleSize: 11
        detail: control.detail
        isSpoken: false
    }

    Rectangle {
        id: track

        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        width: 28
        height: 16
        radius: 8
        color: control.isOn ? IslandPalette.accentLive : IslandPalette.white(control.hovered ? 0.2 : 0.14)

        Rectangle {
            x: control.isOn ? 14 : 2
            y: 2
            width: 12
            height: 12
            radius: 6
            color: control.isOn ? "white" : IslandPalette.textPrimary
        }
    }
}
