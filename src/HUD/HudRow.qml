pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

Rectangle {
    id: row

    required property hudMessageRow item
    required property var view

    readonly property bool isUser: item.speaker === ""

    height: column.height + 12
    radius: 10
    color: isUser ? Qt.alpha(IslandPalette.violet, 0.18) : IslandPalette.white(0.04)
    Accessible.role: Accessible.ListItem
    Accessible.name: item.isThinking ? App.companion.companionName + " is thinking"
                                     : (item.speaker || "You") + ": " + item.text
    Accessible.focusable: true

    InnerBorder {
        radius: row.radius
        lineColor: row.isUser ? Qt.alpha(IslandPalette.violet, 0.35) : IslandPalette.white(0.06)
    }

    FocusRing {
        anchors.margins: 0
        visible: row.activeFocus
        innerRadius: row.radius
    }

    Column {
        id: column

        x: 8
        y: 6
        width: parent.width - 16
        spacing: 4

        IslandText {
            width: parent.width
            visible: !row.isUser
            text: row.item.speaker
            size: 9
            weight: Font.Bold
            color: IslandPalette.faintInk
            horizontalAlignment: Text.AlignLeft
        }

        ShimmerThinkingLabel {
            width: parent.width
            visible: row.item.isThinking && row.view.isShown
            statusHint: visible ? ChatFeed.statusHint : ""
        }

        SelectableText {
            objectName: "hudRowText"
            width: parent.width
            visible: !row.item.isThinking
            // without U+FE0F, with which a keycap emoji would be drawn in two pieces
            text: row.item.text.replace(/\uFE0F\u20E3/g, "\u20E3")
            color: row.isUser ? IslandPalette.ink : IslandPalette.primaryInk
            horizontalAlignment: Text.AlignLeft
            onTextChanged: TextFitting.dressEmoji(textDocument)
            Component.onCompleted: TextFitting.dressEmoji(textDocument)
        }
    }

    ContextMenuArea {
        enabled: row.item.text !== ""
        menu: ContextMenu {
            ContextMenuItem {
                text: "Copy"
                onTriggered: StatusStripsModel.copy(row.item.text)
            }
        }
    }
}
