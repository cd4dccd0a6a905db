import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The composer in the island's footer: a pill that opens into a field between two buttons.
Item {
    id: dock

    readonly property bool isBusy: App.chat.isChatBusy
    readonly property bool isAwaitingApproval: ChatFeed.dictation.isAwaitingApproval
    readonly property bool isOpen: App.chat.showChatComposer && !isAwaitingApproval
    readonly property bool canSend: !isBusy && (App.chat.chatInputDraft.trim() !== "" || !App.island.dropBag.isEmpty)

    implicitWidth: isOpen ? 0 : peepButton.implicitWidth
    implicitHeight: isOpen ? expandedComposer.implicitHeight : peepButton.implicitHeight

    // Once open, it keeps the keys also while a turn runs: only sending waits.
    onIsOpenChanged: {
        if (isOpen)
            focusDelay.restart()
        else
            field.focus = false
    }
    onVisibleChanged: field.focus = false

    Timer {
        id: focusDelay

        interval: 50
        onTriggered: {
            if (dock.isOpen && dock.visible) {
                field.forceActiveFocus()
                // An island that opened by itself has no keys.
                field.cursorVisible = dock.Window.active
            }
        }
    }

    CapsuleButton {
        id: peepButton

        objectName: "peepButton"
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        visible: !dock.isOpen
        symbol: dock.isBusy ? "ellipsis.bubble" : "square.and.pencil"
        text: dock.isBusy ? "thinking…" : "Message"
        help: "Type a message to " + App.companion.companionName
        size: 8
        weight: Font.DemiBold
        spacing: 3
        color: dock.isBusy ? IslandPalette.amber : IslandPalette.primaryInk
        fill: IslandPalette.white(0.08)
        borderColor: IslandPalette.white(0.12)
        borderWidth: 1
        horizontalPadding: 7
        verticalPadding: 2
        Accessible.name: "Open message field"
        onClicked: {
            if (!dock.isAwaitingApproval)
                App.chat.openChatComposer()
        }
    }

    Rectangle {
        id: expandedComposer

        width: parent.width
        implicitHeight: row.implicitHeight + 6
        anchors.verticalCenter: parent.verticalCenter
        visible: dock.isOpen
        opacity: dock.isOpen ? 1 : 0
        radius: height / 2
        color: IslandPalette.white(0.08)

        Behavior on opacity {
            enabled: dock.visible

            Motion { time: 120 }
        }

        InnerBorder {
            radius: expandedComposer.radius
            lineColor: IslandPalette.white(0.12)
        }

        RowLayout {
            id: row

            x: 6
            width: parent.width - 12
            anchors.verticalCenter: parent.verticalCenter
            spacing: 6

            NotchIconButton {
                objectName: "hideComposer"
                systemName: "chevron.down"
                help: "Hide message field"
                diameter: 16
                color: IslandPalette.secondaryInk
                fill: IslandPalette.white(0.06)
                onClicked: App.chat.closeChatComposer()
            }

            IslandTextField {
                id: field

                objectName: "composerField"
                Layout.fillWidth: true
                padding: 0
                leftPadding: 0
                rightPadding: 0
                text: App.chat.chatInputDraft
                placeholderText: dock.isBusy ? "Waiting for " + App.companion.companionName + "…" : "Message…"
                size: 10
                weight: Font.Normal
                background: null
                onTextEdited: App.chat.chatInputDraft = text
                onAccepted: App.chat.sendOrchestratorChat()
            }

            NotchIconButton {
                objectName: "sendButton"
                enabled: dock.canSend
                systemName: dock.isBusy ? "ellipsis" : "arrow.up"
                help: "Send"
                size: 9
                diameter: 16
                color: dock.canSend ? IslandPalette.green : IslandPalette.secondaryInk
                fill: IslandPalette.white(dock.canSend ? 0.12 : 0.06)
                onClicked: App.chat.sendOrchestratorChat()
            }
        }
    }
}
