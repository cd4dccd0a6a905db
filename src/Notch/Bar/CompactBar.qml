import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The whole of the collapsed island, and the title row of the expanded one.
Item {
    id: bar

    required property bool expanded
    required property real collapsedHeight
    /// Too low for anything but a colour.
    required property bool isStrip
    /// The space between the wings, where a camera housing would be.
    required property real leastBandWidth
    required property bool showsOrb
    required property bool isComplete
    /// The title row is drawn above the window's edge, and not under a clip, which would need other shaders than later.
    property bool isWarmingUp: false

    MouseArea {
        objectName: "collapsedBar"
        width: parent.width
        height: bar.collapsedHeight
        visible: !bar.expanded
        Accessible.role: Accessible.Button
        Accessible.name: "Expand Brillhaven"
        Accessible.description: IslandActivity.waitingLabel || IslandActivity.orbHelp
        Accessible.onPressAction: App.island.open(IslandState.Opening.FromAfar)
        onClicked: App.island.toggleSurface()

        CollapsedActivityOrb {
            anchors.verticalCenter: parent.verticalCenter
            visible: bar.showsOrb && !bar.isStrip
            notchHeight: bar.height
        }

        WaitingMark {
            visible: !bar.isStrip && IslandActivity.waitingLabel
            anchors.right: parent.right
            anchors.rightMargin: 8
            anchors.verticalCenter: parent.verticalCenter
            Accessible.name: IslandActivity.waitingLabel
        }
    }

    // The wings line up with what stands below them.
    RowLayout {
        anchors.fill: parent
        anchors.leftMargin: 10
        anchors.rightMargin: 8
        visible: bar.expanded || bar.isWarmingUp
        spacing: 0
        transform: Translate { y: bar.expanded ? 0 : -2 * bar.height }

        LatePart {
            source: Qt.resolvedUrl("LeftWing.qml")
            isWanted: bar.isComplete
        }

        MouseArea {
            objectName: "band"
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.minimumWidth: Math.min(bar.leastBandWidth, Math.max(0, bar.width - 520))
            Layout.preferredWidth: bar.leastBandWidth
            onClicked: App.island.toggleSurface()
        }

        LatePart {
            source: Qt.resolvedUrl("RightWing.qml")
            isWanted: bar.isComplete
            Layout.fillWidth: true
            Layout.maximumWidth: implicitWidth
        }
    }
}
