import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Always shows `value`: a move that is refused or limited springs back.
SettingsColumn {
    id: row

    required property string title
    required property real value
    required property real from
    required property real to
    property string display: value.toFixed(2)

    signal moved(real value)

    spacing: 2

    SettingsText {
        width: parent.width
        rightPadding: shownValue.width + 8
        text: row.title
        size: 10
        weight: Font.Medium
        color: IslandPalette.textSecondary
        Accessible.ignored: true

        SettingsText {
            id: shownValue

            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            text: row.display
            size: 9
            monospaced: true
            color: IslandPalette.textFaint
        }
    }

    T.Slider {
        id: slider

        width: parent.width
        height: 16
        from: row.from
        to: row.to
        value: row.value
        stepSize: (to - from) / 50 // for the arrow keys; the pointer moves the slider freely
        focusPolicy: Qt.StrongFocus
        opacity: enabled ? 1 : 0.5
        Accessible.name: row.title
        // Used in place of `onMoved`, which a screen reader doesn't cause.
        onValueChanged: {
            if (value === row.value || value === Math.max(from, Math.min(to, row.value)))
                return // only the binding has changed it
            row.moved(value)
            value = Qt.binding(() => row.value)
        }

        background: Rectangle {
            y: 6
            width: slider.width
            height: 4
            radius: 2
            color: IslandPalette.white(0.12)

            Rectangle {
                width: slider.handle.x + slider.handle.width / 2
                height: parent.height
                radius: 2
                color: IslandPalette.accentInfo
            }
        }

        handle: Rectangle {
            x: Math.round(slider.visualPosition * (slider.width - width))
            y: 2
            width: 12
            height: 12
            radius: 6
            color: IslandPalette.textPrimary

            FocusRing {
                visible: slider.visualFocus
                innerRadius: 6
            }
        }
    }
}
