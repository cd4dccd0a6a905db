import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// A menu of `ContextMenuItem`s. A `ContextMenuArea` opens it.
T.Menu {
    id: menu

    implicitWidth: {
        let widest = 120
        for (let index = 0; index < count; ++index)
            widest = Math.max(widest, itemAt(index)?.implicitWidth ?? 0)
        return widest + leftPadding + rightPadding
    }
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    padding: 4
    margins: 8

    contentItem: ListView {
        implicitHeight: contentHeight
        model: menu.contentModel
        currentIndex: menu.currentIndex
        interactive: false
    }

    background: PopoverBackground {
        onDismissed: menu.close()
    }

    FocusReturn {
        target: menu
        owner: menu.parent
    }
}
