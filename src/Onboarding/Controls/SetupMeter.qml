import QtQuick
import Brillhaven

/// A strip that is filled to `value`, from 0 to 1.
Rectangle {
    id: meter

    required property real value
    property color barColor: SetupPalette.accentLive

    width: parent?.width ?? 0
    height: 6
    radius: 2
    color: SetupPalette.cardFill
    Accessible.role: Accessible.ProgressBar

    Rectangle {
        width: Math.max(4, meter.width * Math.min(1, meter.value))
        height: meter.height
        radius: 2
        color: meter.barColor
    }
}
