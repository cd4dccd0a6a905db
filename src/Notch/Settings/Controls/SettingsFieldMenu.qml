pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Cut, copy and paste by a right click.
ContextMenuArea {
    id: area

    required property TextInput field
    property bool isOpen: false

    readonly property bool canCopy: field.selectedText !== "" && field.echoMode === TextInput.Normal

    cursorShape: Qt.IBeamCursor
    onPressed: field.forceActiveFocus(Qt.MouseFocusReason)

    menu: ContextMenu {
        onAboutToShow: area.isOpen = true
        onClosed: {
            area.field.forceActiveFocus(Qt.PopupFocusReason)
            area.isOpen = false
        }

        ContextMenuItem {
            text: "Cut"
            enabled: area.canCopy
            onTriggered: area.field.cut()
        }

        ContextMenuItem {
            text: "Copy"
            enabled: area.canCopy
            onTriggered: area.field.copy()
        }

        ContextMenuItem {
            text: "Paste"
            objectName: "paste"
            onTriggered: {
                if (Pasteboard.answers())
                    area.field.paste()
            }
        }
    }
}
