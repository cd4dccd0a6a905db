pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// The last lines of the chat. As in the island, news scroll to the end, but no further than to the beginning of a long
/// answer, and not at all once the user has scrolled away.
Flickable {
    id: area

    required property bool isShown
    property bool followsEnd: true
    property bool showsBeginning: true ///< not once the user has scrolled on from there

    function scrollToEnd() {
        column.forceLayout()
        const last = rows.itemAt(rows.count - 1) as HudRow
        const top = last && !last.isUser && showsBeginning ? last.y : Infinity
        scroll.to = Math.max(0, Math.min(contentHeight - height, top))
        scroll.restart()
    }

    function follow() {
        followsEnd = true
        showsBeginning = true
    }

    function stay() {
        scroll.stop()
        showsBeginning = false
    }

    /// Moves the focus to the line before or after the one that has it.
    function readOn(step: int) {
        let place = rows.count
        while (--place >= 0 && !rows.itemAt(place).activeFocus) {}
        const row = rows.itemAt(place < 0 ? rows.count - 1 : place + step)
        if (!row)
            return
        row.forceActiveFocus()
        stay()
        contentY = Math.max(0, Math.min(row.y, Math.max(contentY, row.y + row.height - height)))
        followsEnd = atYEnd
    }

    objectName: "hudMessages"
    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: "Chat"
    Accessible.description: "Arrow keys read it message by message"
    Keys.onUpPressed: readOn(-1)
    Keys.onDownPressed: readOn(1)
    contentHeight: column.height + 1
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.VerticalFlick
    T.ScrollBar.vertical: IslandScrollBar {}
    onHeightChanged: soon.restart()
    onContentHeightChanged: soon.restart()
    onIsShownChanged: follow()
    onMovementStarted: {
        stay()
        followsEnd = false
    }
    onMovementEnded: followsEnd = atYEnd

    EvenWheel { view: area }

    Column {
        id: column

        width: area.width
        spacing: 6

        Repeater {
            id: rows

            model: HudModel.rows

            HudRow {
                width: column.width
                view: area
            }
        }
    }

    FocusRing {
        parent: area
        anchors.margins: 0
        visible: area.activeFocus
        innerRadius: 10
    }

    Timer {
        id: soon

        interval: 0
        onTriggered: if (area.followsEnd) area.scrollToEnd()
    }

    Motion {
        id: scroll

        target: area
        property: "contentY"
        time: 150
        easing.type: Easing.OutQuad
    }

    Connections {
        target: HudModel

        function onEndWanted() { soon.restart() }
    }

    Connections {
        target: App.chat

        function onIsChatBusyChanged() {
            if (App.chat.isChatBusy) // a new question
                area.follow()
        }
    }
}
