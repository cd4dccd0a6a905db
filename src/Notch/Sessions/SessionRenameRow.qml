import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The field for a session's name. It keeps clicks and keys from the card around it.
MouseArea {
    id: row

    required property string draft

    signal edited(string text)
    signal committed
    signal cancelled

    function takeKeys() {
        field.forceActiveFocus()
        field.selectAll()
    }

    implicitHeight: field.implicitHeight
    Keys.onSpacePressed: {}
    Keys.onEscapePressed: cancelled()
    Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Escape
    Component.onCompleted: Qt.callLater(takeKeys) // qmllint disable

    RowLayout {
        anchors.fill: parent
        spacing: 6

        IslandTextField {
            id: field

            objectName: "renameField"
            Layout.fillWidth: true
            text: row.draft
            placeholderText: "Session name"
            help: "A blank name gives the session its own back"
            onTextEdited: row.edited(text)
            onAccepted: row.committed()
        }
        TextButton {
            text: "Save"
            help: "Save this name"
            weight: Font.Bold
            color: IslandPalette.green
            onClicked: row.committed()
        }
        TextButton {
            text: "Cancel"
            help: "Keep the name it has"
            weight: Font.Medium
            color: IslandPalette.cardFaintInk
            onClicked: row.cancelled()
        }
    }
}
