import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// A slim bar, shown only if there is something to scroll: `T.ScrollBar.vertical: IslandScrollBar {}`.
T.ScrollBar {
    id: bar

    implicitWidth: 8
    implicitHeight: 8
    padding: 2
    minimumSize: Math.min(1, 24 / Math.max(1, horizontal ? width : height))
    visible: policy !== T.ScrollBar.AlwaysOff && size < 1
    hoverEnabled: true
    Accessible.name: "Scroll bar"

    contentItem: Rectangle {
        radius: 2
        color: IslandPalette.white(bar.pressed ? 0.45 : bar.active ? 0.3 : 0.12)

        Behavior on color {
            ColorAnimation { duration: 150 }
        }
    }
}
