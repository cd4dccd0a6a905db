import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Scrolls its content, and keeps the focused item in sight.
Item {
    id: area

    default property alias content: holder.data
    property bool followsEnd: false
    readonly property Item focusedItem: {
        let ancestor = Window.activeFocusItem
        while (ancestor && ancestor !== holder)
            ancestor = ancestor.parent
        return ancestor ? Window.activeFocusItem : null
    }

    function scrollTo(top: real) {
        view.cancelFlick()
        view.contentY = Math.round(Math.max(0, Math.min(top, view.contentHeight - view.height)))
    }

    function reveal(item: Item) {
        const top = item.mapToItem(view.contentItem, 0, 0).y
        scrollTo(Math.min(top - 12, Math.max(view.contentY, top + item.height + 80 - view.height)))
    }

    onFocusedItemChanged: if (focusedItem) reveal(focusedItem)

    // Reaches beyond the area, to have room for focus rings and the scroll bar.
    Flickable {
        id: view

        anchors.fill: parent
        anchors.margins: -3
        anchors.rightMargin: -14
        contentHeight: holder.height + 6
        interactive: contentHeight > height
        clip: true
        pixelAligned: true
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: IslandScrollBar {}
        onContentHeightChanged: if (area.followsEnd) area.scrollTo(contentHeight)

        Column {
            id: holder

            x: 3
            y: 3
            width: area.width
        }
    }
}
