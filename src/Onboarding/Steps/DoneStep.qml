import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 12

    DoneStepPage { id: page }

    SetupCaption { text: "SAVED SHORTCUTS" }

    KeyRow {
        title: "Type"
        detail: "Hold, speak, release to paste into the active app."
        kbd: page.typeLabel
    }

    KeyRow {
        title: "Talk"
        detail: "Hold, speak to your companion " + App.companion.companionName + ", release."
        kbd: page.talkLabel
    }

    SetupNote {
        text: page.menuKeyLine
        color: SetupPalette.textMuted
    }

    SetupNote {
        text: "Rest the pointer on the strip at the top of the screen to open the island. Use Chat for your companion and Sessions for your agents. "
              + "Open Settings to change shortcuts, transcription, or your brain."
    }

    SetupLabel {
        symbol: "waveform"
        text: page.voiceProfileLine
        weight: Font.Medium
    }

    Repeater {
        model: page.missing

        SetupLabel {
            required property string modelData

            isNews: true
            symbol: "exclamationmark.triangle.fill"
            text: modelData
            weight: Font.Normal
            color: SetupPalette.accentWarn
        }
    }

    SetupNote {
        isNews: true
        text: page.isAskingBrain ? "Asking your brain for a first answer…" : ""
        color: SetupPalette.textMuted
    }

    SetupTextButton {
        objectName: "refreshStatus"
        visible: page.missing.length > 0
        enabled: !page.isAskingBrain
        symbol: "arrow.clockwise"
        text: "Refresh status"
        onClicked: page.refreshStatus()
    }
}
