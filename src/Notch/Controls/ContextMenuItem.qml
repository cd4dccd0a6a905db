import QtQuick
import QtQuick.Templates as T
import Brillhaven

T.MenuItem {
    id: item

    property bool isDestructive: false
    /// An entry that is not offered takes no room, and the arrow keys skip it.
    property bool isOffered: true

    implicitWidth: isOffered ? Math.ceil(implicitContentWidth + leftPadding + rightPadding) : 0
    implicitHeight: isOffered ? Math.ceil(implicitContentHeight + topPadding + bottomPadding) : 0
    horizontalPadding: 10
    verticalPadding: 5
    visible: isOffered
    enabled: isOffered
    hoverEnabled: true

    contentItem: IslandText {
        text: item.text
        weight: Font.Medium
        color: !item.enabled ? IslandPalette.faintInk : item.isDestructive ? IslandPalette.red : IslandPalette.ink
        Accessible.ignored: true
    }

    background: Rectangle {
        radius: 6
        visible: item.highlighted
        color: Qt.alpha(item.isDestructive ? IslandPalette.red : IslandPalette.blue, 0.2)
    }
}
