import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The composer in the island's footer: a pill that opens into a field between two buttons. The field grows upwards,
/// beyond its row.
Item {
    id: dock

    readonly property bool isBusy: App.chat.isChatBusy
    readonly property bool isAwaitingApproval: ChatFeed.dictation.isAwaitingApproval
    readonly property bool isOpen: App.chat.showChatComposer && !isAwaitingApproval
    readonly property bool canSend: !isBusy && (App.chat.chatInputDraft.trim() !== "" || !App.island.dropBag.isEmpty)

    implicitWidth: isOpen ? 0 : peepButton.implicitWidth
    implicitHeight: isOpen ? IslandLayout.footerLineHeight : peepButton.implicitHeight

    /// Moves the focus to the field. False while a spoken line waits for its review.
    function takesKeys(): bool {
        if (!isOpen)
            App.chat.openChatComposer()
        focusDelay.stop() // the timer would take the focus again after the user has moved on
        if (isOpen)
            field.forceActiveFocus()
        return isOpen
    }

    // The field keeps the focus while a turn runs: only sending must wait.
    onIsOpenChanged: {
        if (isOpen)
            focusDelay.restart()
        else
            field.focus = false
    }
    onVisibleChanged: field.focus = false

    Binding {
        target: App.island
        property: "composerHeight"
        value: expandedComposer.implicitHeight + 2 * expandedComposer.margin
    }

    Timer {
        id: focusDelay

        interval: 50
        onTriggered: {
            if (dock.isOpen && dock.visible) {
                field.forceActiveFocus()
                // An island that has opened by itself doesn't get the keys, so it shows no cursor.
                field.cursorVisible = dock.Window.active
            }
        }
    }

    Connections {
        target: ChatFeed

        function onWrittenOn(letters: string) {
            if (dock.takesKeys())
                field.write(letters)
        }
        function onPastedOn() {
            if (dock.takesKeys())
                field.paste()
        }
    }

    CapsuleButton {
        id: peepButton

        objectName: "peepButton"
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        visible: !dock.isOpen
        symbol: dock.isBusy ? "ellipsis.bubble" : "square.and.pencil"
        text: dock.isBusy ? "thinking…" : App.chat.chatInputDraft.trim() !== "" ? "Draft" : "Message"
        help: "Type a message to " + App.companion.companionName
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

        readonly property real margin: 4

        width: parent.width
        height: Math.min(implicitHeight, IslandLayout.footerContentHeight - 2 * margin)
        implicitHeight: Math.max(16, field.implicitHeight) + 6
        anchors.bottom: parent.bottom
        anchors.bottomMargin: (parent.height - IslandLayout.footerLineHeight) / 2 + margin
        visible: dock.isOpen
        opacity: dock.isOpen ? 1 : 0
        radius: Math.min(height / 2, 13)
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

            anchors.fill: parent
            anchors.margins: 3
            anchors.leftMargin: 6
            anchors.rightMargin: 6
            spacing: 6

            NotchIconButton {
                objectName: "hideComposer"
                Layout.alignment: Qt.AlignBottom
                systemName: "chevron.down"
                help: "Hide message field"
                diameter: 16
                color: IslandPalette.secondaryInk
                fill: IslandPalette.white(0.06)
                onClicked: App.chat.closeChatComposer()
            }

            MessageField {
                id: field

                name: "composerField"
                Layout.fillWidth: true
                Layout.maximumHeight: parent.height
                draft: App.chat.chatInputDraft
                placeholderText: dock.isBusy ? "Waiting for " + App.companion.companionName + "…" : "Message…"
                size: 10
                onWritten: words => App.chat.chatInputDraft = words
                onSent: App.chat.sendOrchestratorChat()
            }

            NotchIconButton {
                objectName: "sendButton"
                Layout.alignment: Qt.AlignBottom
                enabled: dock.isBusy || dock.canSend
                systemName: dock.isBusy ? "stop.fill" : "arrow.up"
                text: dock.isBusy ? "Stop" : "Send"
                size: 9
                diameter: 16
                color: dock.isBusy ? IslandPalette.deepInk : dock.canSend ? IslandPalette.green : IslandPalette.secondaryInk
                fill: dock.isBusy ? IslandPalette.red : IslandPalette.white(dock.canSend ? 0.12 : 0.06)
                onClicked: dock.isBusy ? App.chat.stopAnswer() : App.chat.sendOrchestratorChat()
            }
        }
    }
}
