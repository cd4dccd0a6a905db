pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// The last lines of the chat. It follows their end.
Flickable {
    id: area

    required property bool isShown

    function scrollToEnd() {
        column.forceLayout()
        scroll.to = Math.max(0, contentHeight - height)
        scroll.restart()
    }

    objectName: "hudMessages"
    contentHeight: column.height + 1
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.VerticalFlick
    T.ScrollBar.vertical: IslandScrollBar {}
    onHeightChanged: soon.restart()
    onContentHeightChanged: soon.restart()
    onMovementStarted: scroll.stop()

    Column {
        id: column

        width: area.width
        spacing: 6

        Repeater {
            model: HudModel.rows

            HudRow {
                width: column.width
                isShown: area.isShown
            }
        }
    }

    Timer {
        id: soon

        interval: 0
        onTriggered: area.scrollToEnd()
    }

    NumberAnimation {
        id: scroll

        target: area
        property: "contentY"
        duration: 150
        easing.type: Easing.OutQuad
    }

    Connections {
        target: HudModel

        function onEndWanted() { soon.restart() }
    }
}
