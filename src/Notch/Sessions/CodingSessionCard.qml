pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The card of one session.
PlainButton {
    id: button

    required property sessionCard card
    required property string renameDraft

    readonly property bool isSubagent: card.session.isSubagent
    readonly property bool isMarked: card.attention || card.selected

    /// All texts that the card had to cut, below its help, which contains the title.
    function cutTexts(): string {
        const cut = [header.cutBranch, subtitle.truncated ? subtitle.text : ""]
        for (let index = 0; index < lines.count; ++index) {
            const line = lines.itemAt(index) as SessionCardLine
            cut.push(line?.truncated ? line.text : "")
        }
        const whole = cut.filter(text => text !== "")
        return header.isCut || whole.length > 0 ? [card.help, ...whole].join("\n") : ""
    }

    signal toggleSelect
    signal hide
    signal hideProject
    signal beginRename
    signal editRename(string text)
    signal commitRename
    signal cancelRename

    implicitHeight: Math.ceil(column.implicitHeight) + topPadding + bottomPadding
    leftPadding: isSubagent ? 20 : 12
    rightPadding: isSubagent ? 10 : 12
    verticalPadding: isSubagent ? 7 : 9
    radius: isSubagent ? 10 : 12
    opacity: down ? 0.85 : 1
    hoverLight: 0.035
    fill: isSubagent ? Qt.alpha(IslandPalette.violet, card.emphasized ? 0.18 : 0.11)
        : card.emphasized ? IslandPalette.cardFill : IslandPalette.white(0.035)
    borderColor: card.attention ? Qt.alpha(IslandPalette.amber, 0.95)
               : card.selected ? Qt.alpha(IslandPalette.green, 0.65)
               : isSubagent ? Qt.alpha(IslandPalette.violet, card.emphasized ? 0.48 : 0.28)
               : card.emphasized ? IslandPalette.hairline : IslandPalette.white(0.05)
    borderWidth: isMarked ? 1.5 : isSubagent ? 1.2 : 1
    help: card.renaming ? "" : card.help
    tip: !card.renaming && (hovered || visualFocus) ? cutTexts() : ""
    spokenRole: card.editing ? Accessible.CheckBox : Accessible.Button
    Accessible.name: card.spokenSummary
    spokenChecked: card.selected

    ContextMenuArea {
        menu: ContextMenu {
            ContextMenuItem {
                objectName: "rename"
                text: "Rename…"
                onTriggered: button.beginRename()
            }
            ContextMenuItem {
                objectName: "hideSession"
                text: "Hide session"
                isDestructive: true
                onTriggered: button.hide()
            }
            ContextMenuItem {
                text: "Hide all in project"
                isDestructive: true
                isOffered: button.card.session.projectName.trim() !== ""
                onTriggered: button.hideProject()
            }
            ContextMenuItem {
                text: button.card.selected ? "Deselect" : "Select"
                isOffered: button.card.editing
                onTriggered: button.toggleSelect()
            }
        }
    }

    Column {
        id: column

        x: button.leftPadding
        y: button.topPadding
        width: button.availableWidth
        spacing: button.isSubagent ? 5 : 7

        SessionCardHeader {
            id: header

            width: column.width
            card: button.card
        }

        Repeater {
            model: button.card.renaming ? 1 : 0

            SessionRenameRow {
                width: column.width
                draft: button.renameDraft
                onEdited: text => button.editRename(text)
                onCommitted: button.commitRename()
                onCancelled: button.cancelRename()
            }
        }

        SessionLabel {
            id: subtitle

            width: column.width
            visible: text !== ""
            text: button.card.subtitle
            size: 10
            color: button.card.emphasized ? IslandPalette.cardSecondaryInk : IslandPalette.cardFaintInk
        }

        Repeater {
            id: lines

            model: button.card.lines

            SessionCardLine {
                required property sessionChatMessage modelData

                width: column.width
                message: modelData
                emphasized: button.card.emphasized
            }
        }
    }
}
