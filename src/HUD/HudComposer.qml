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
        implicitHeight: Math.min(field.implicitHeight, composer.mostLines * field.lineHeight) + 14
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

        MessageField {
            id: field

            name: "whisperField"
            anchors.fill: parent
            anchors.margins: 7
            anchors.leftMargin: 10
            anchors.rightMargin: 10
            focus: true
            draft: composer.hud.draft
            placeholderText: App.talk.talkSends ? "Listening…" : (composer.hud.talkReviewPending ? "Edit, then ↵ send to " : "Whisper to ")
                             + App.companion.companionName + "…"
            size: 12
            textScale: 1
            placeholderColor: IslandPalette.faintInk
            readOnly: App.talk.isRecordingHeldTalk // a disabled field would lose the focus
            onWritten: words => composer.hud.draft = words
            onSent: composer.submit()
            onActiveFocusChanged: composer.hud.updateInputFocus(activeFocus)
        }
    }

    RoundButton {
        readonly property bool stops: App.chat.isChatBusy && !composer.hud.talkReviewPending

        objectName: "whisperSend"
        visible: stops || !App.talk.talkSends // the other button sends what is said
        systemName: stops ? "stop.fill" : "arrow.up"
        text: stops ? "Stop" : "Send"
        color: composer.hasText || stops ? IslandPalette.deepInk : IslandPalette.ink
        fill: stops ? IslandPalette.red : composer.hasText ? IslandPalette.green : IslandPalette.white(0.14)
        enabled: stops || (composer.hasText && !App.talk.isRecordingHeldTalk)
        onClicked: stops ? App.chat.stopAnswer() : composer.hud.send()
    }

    RoundButton {
        readonly property bool stops: App.talk.talkShowsStop
        readonly property bool sends: App.talk.talkSends

        objectName: "whisperTalk"
        systemName: stops ? "stop.fill" : sends ? "arrow.up" : "mic.fill"
        text: IslandActivity.talkLabel
        help: stops || sends ? IslandActivity.talkHelp : "Talk (or hold " + App.presentation.hudTalkKey + ")"
        fill: stops ? IslandPalette.red : sends ? IslandPalette.green : IslandPalette.blue
        onClicked: App.talk.toggleHudTalkMic()
    }

    Connections {
        target: composer.hud

        function onInputFocusWanted() {
            field.forceActiveFocus()
            composer.hud.updateInputFocus(field.activeFocus)
        }
    }

    // Takes a letter that is typed after a click into an answer, where it would be lost.
    Connections {
        target: ChatFeed

        function onLetterComes() {
            if (composer.Window.active)
                field.forceActiveFocus()
        }
    }
}
