pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The words of the user or the system, with room between the lines.
SelectableText {
    id: view

    /// An `orchestratorChatMessage`.
    required property var message
    property real lineSpacing: 2.5

    objectName: "saidText"
    size: 11.5
    weight: Font.Medium
    horizontalAlignment: Text.AlignLeft
    bottomPadding: -lineSpacing
    Accessible.name: message.text

    Component.onCompleted: writer.writeInto(textDocument)

    ContextMenuArea {
        menu: ContextMenu {
            id: menu

            property string selected

            Component.onCompleted: selected = view.selectedText

            ContextMenuItem {
                text: "Copy"
                onTriggered: StatusStripsModel.copy(menu.selected || view.message.text)
            }
        }
    }

    SaidTextWriter {
        id: writer

        message: view.message
        lineSpacing: view.lineSpacing
    }
}
