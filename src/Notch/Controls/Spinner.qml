pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Says that something is on its way. It turns only while it is visible.
Item {
    id: spinner

    property real size: 10
    property color color: IslandPalette.primaryInk
    property int lead: 0

    implicitWidth: Math.round((size + 2) * Typography.scale)
    implicitHeight: implicitWidth
    Accessible.role: Accessible.Indicator
    Accessible.name: "Loading"

    Repeater {
        model: 8

        Rectangle {
            id: spoke

            required property int index

            x: (spinner.width - width) / 2
            width: spinner.width / 8
            height: spinner.height * 0.3
            radius: width / 2
            color: spinner.color
            opacity: 1 - (spinner.lead - index + 8) % 8 / 9
            transform: Rotation {
                origin.x: spoke.width / 2
                origin.y: spinner.height / 2
                angle: 45 * spoke.index
            }
        }
    }

    Timer {
        interval: 100
        repeat: true
        running: spinner.visible && !ReducedMotion.isOn
        onTriggered: spinner.lead = (spinner.lead + 1) % 8
    }
}
