import QtQuick
import QtQuick.Layouts
import Brillhaven

/// One hotkey in the settings: its keys, and a button that records new ones. Whoever shows it stores the result.
RowLayout {
    id: row

    required property string title
    required property hotkeyBinding binding
    readonly property alias recording: recorder.recording

    signal changed

    spacing: 8
    onVisibleChanged: recorder.stopRecording()

    HotkeyRecorder {
        id: recorder

        onCaptured: binding => {
            row.binding = binding
            row.changed()
        }
    }

    Column {
        Layout.fillWidth: true
        spacing: 2

        IslandText {
            text: row.title
            weight: Font.DemiBold
            color: Qt.rgba(0.93, 0.92, 0.89, 1)
        }

        IslandText {
            text: row.recording ? "Press new hotkey… (Esc cancel)" : row.binding.label
            size: 12
            weight: Font.Bold
            monospaced: true
            color: row.recording ? Qt.rgba(0.92, 0.72, 0.38, 1) : Qt.rgba(0.55, 0.72, 0.92, 1)
        }
    }

    CapsuleButton {
        objectName: "record"
        text: row.recording ? "Listening…" : "Record"
        color: row.recording ? Qt.rgba(0.90, 0.48, 0.42, 1) : Qt.rgba(0.11, 0.12, 0.14, 1)
        fill: row.recording ? Qt.rgba(0.90, 0.48, 0.42, 0.2) : Qt.rgba(0.52, 0.78, 0.62, 1)
        verticalPadding: 5
        onClicked: row.recording ? recorder.stopRecording() : recorder.startRecording()
    }
}
