import QtQuick
import QtQuick.Layouts
import Brillhaven

/// One hotkey in the settings: its keys, and a button that records new ones. The page must store the result.
RowLayout {
    id: row

    required property string title
    required property hotkeyBinding binding
    readonly property alias recording: recorder.recording

    signal recorded(hotkeyBinding binding)

    spacing: 8
    onVisibleChanged: recorder.stopRecording()

    HotkeyRecorder {
        id: recorder

        onCaptured: binding => row.recorded(binding)
    }

    Column {
        Layout.fillWidth: true
        spacing: 2

        SettingsText {
            text: row.title
            weight: Font.DemiBold
        }

        SettingsText {
            id: keys

            text: row.recording ? "Press new hotkey… (Esc cancel)" : row.binding.label
            size: 12
            weight: Font.Bold
            monospaced: true
            color: row.recording ? IslandPalette.accentWarn : IslandPalette.accentInfo
        }

        SettingsNote { text: row.recording ? "A letter, a digit, Home and the like need Ctrl, Alt or Super with them." : "" }
    }

    SettingsCapsuleButton {
        objectName: "record"
        text: row.recording ? "Listening…" : "Record"
        weight: Font.Bold
        color: row.recording ? IslandPalette.textPrimary : IslandPalette.textOnAccent
        fill: row.recording ? Qt.alpha(IslandPalette.accentDanger, 0.2) : IslandPalette.accentLive
        Accessible.name: text + " " + row.title
        Accessible.description: keys.text
        onClicked: row.recording ? recorder.stopRecording() : recorder.startRecording()
    }
}
