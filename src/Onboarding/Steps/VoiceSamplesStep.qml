import QtQuick
import Brillhaven

SettingsColumn {
    VoiceSamplesStepPage { id: page }

    SetupNote {
        text: "Optional audio samples are saved on this computer. Transcription uses a local engine, regardless of your Type "
              + "engine. If recognition fails, the saved transcript uses the prompt text."
        color: SetupPalette.textMuted
    }

    SetupCaption { text: page.counterLine }

    SettingsColumn {
        visible: !page.isReady

        PhrasePrompt {
            caption: "Say this out loud:"
            phrase: "“" + page.phrase + "”"
        }

        SetupMeter {
            value: page.level
            barColor: Qt.alpha(SetupPalette.accentLive, 0.85)
            Accessible.name: "Microphone level"
        }

        // Only dimmed: a disabled button would lose the focus after each sample.
        SetupButton {
            objectName: "record"
            text: page.isRecording ? "Stop & save" : "Record sample"
            opacity: page.isSaving ? 0.55 : 1
            onClicked: page.isRecording ? page.stopEnrollment() : page.record()
        }

        Row {
            visible: page.isSaving
            spacing: 8

            Spinner { anchors.verticalCenter: parent.verticalCenter }

            SetupText {
                text: "Saving sample…"
                color: SetupPalette.textSecondary
            }
        }

        SetupNote {
            text: page.savedTranscript === "" ? "" : "Saved transcript: " + page.savedTranscript
            size: 14
            weight: Font.Medium
        }
    }

    SetupLabel {
        text: page.isReady ? "Voice profile ready" : ""
        size: 13
    }

    SetupNote {
        text: page.error
        color: SetupPalette.accentDanger
    }
}
