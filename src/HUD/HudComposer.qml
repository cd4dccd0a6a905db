import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The whisper field, with the buttons that send it and that talk.
RowLayout {
    id: composer

    required property CompanionHudController hud
    required property int mostLines

    readonly property bool hasText: hud.draft.trim() !== ""

    component RoundButton: NotchIconButton {
        size: 12
        textScale: 1
        diameter: 24
        color: IslandPalette.deepInk
        hoverLight: 0.2
    }

    function submit() {
        if (!App.talk.isRecordingHeldTalk)
            hud.send()
    }

    spacing: 6

    Rectangle {
        Layout.fillWidth: true
        implicitHeight: Math.min(field.contentHeight, composer.mostLines * Math.ceil(field.cursorRectangle.height)) + 14
        radius: 10
        color: IslandPalette.white(0.06)
        opacity: App.talk.isRecordingHeldTalk ? 0.5 : 1

        InnerBorder {
            visible: field.activeFocus
            radius: 10
            lineColor: Qt.alpha(IslandPalette.blue, 0.35)
        }

        MouseArea {
            anchors.fill: parent
            cursorShape: Qt.IBeamCursor
            onPressed: field.forceActiveFocus()
        }

        Flickable {
            id: scroller

            anchors.fill: parent
            anchors.margins: 7
            anchors.leftMargin: 10
            anchors.rightMargin: 10
            contentHeight: field.contentHeight
            clip: true
            interactive: contentHeight > height
            boundsBehavior: Flickable.StopAtBounds
            onHeightChanged: field.showCursor()

            SelectableText {
                id: field

                function showCursor() {
                    const wanted = Math.max(Math.min(scroller.contentY, cursorRectangle.top),
                                            cursorRectangle.bottom - scroller.height)
                    scroller.contentY = Math.max(0, Math.min(wanted, contentHeight - scroller.height))
                }

                objectName: "whisperField"
                width: scroller.width
                size: 12
                textScale: 1
                focus: true
                activeFocusOnTab: true
                readOnly: App.talk.isRecordingHeldTalk // not disabled, which would cost it the focus
                Accessible.role: Accessible.EditableText
                Accessible.name: placeholder.text
                Keys.onReturnPressed: composer.submit()
                Keys.onEnterPressed: composer.submit()
                Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
                onTextChanged: if (text !== composer.hud.draft) composer.hud.draft = text
                onActiveFocusChanged: composer.hud.updateInputFocus(activeFocus)
                onCursorRectangleChanged: showCursor()
                Component.onCompleted: takeDraft()

                function takeDraft() {
                    if (text === composer.hud.draft)
                        return
                    text = composer.hud.draft
                    cursorPosition = length
                }
            }

            IslandText {
                id: placeholder

                width: scroller.width
                visible: field.length === 0 && field.preeditText === ""
                text: (composer.hud.talkReviewPending ? "Edit, then ↵ send to " : "Whisper to ")
                      + App.companion.companionName + "…"
                size: 12
                textScale: 1
                color: IslandPalette.faintInk
                Accessible.ignored: true
            }
        }
    }

    RoundButton {
        objectName: "whisperSend"
        systemName: "arrow.up"
        text: "Send"
        color: composer.hasText ? IslandPalette.deepInk : IslandPalette.ink
        fill: composer.hasText ? IslandPalette.green : IslandPalette.white(0.14)
        enabled: composer.hasText && !App.talk.isRecordingHeldTalk && (!App.chat.isChatBusy || composer.hud.talkReviewPending)
        onClicked: composer.hud.send()
    }

    RoundButton {
        readonly property bool stops: App.talk.talkShowsStop

        systemName: stops ? "stop.fill" : "mic.fill"
        help: stops ? "Stop Talk" : "Talk (or hold " + App.presentation.hudTalkKey + ")"
        fill: stops ? IslandPalette.red : IslandPalette.blue
        onClicked: App.talk.toggleHudTalkMic()
    }

    Connections {
        target: composer.hud

        function onDraftChanged() { field.takeDraft() }
        function onInputFocusWanted() {
            field.forceActiveFocus()
            composer.hud.updateInputFocus(field.activeFocus)
        }
    }
}
