import QtQuick
import Brillhaven

/// One model in the picker. The list's arrow keys move to it.
PlainButton {
    id: row

    required property bool isChosen

    padding: 8
    rightPadding: isChosen ? mark.width + 16 : 8
    radius: 6
    fill: Qt.alpha(IslandPalette.blue, isChosen ? 0.15 : 0)
    borderColor: Qt.alpha(IslandPalette.blue, 0.7)
    borderWidth: activeFocus ? 1 : 0
    focusPolicy: Qt.NoFocus
    spokenRole: Accessible.RadioButton
    spokenChecked: isChosen

    contentItem: SettingsText {
        text: row.text
        size: 12
        wrapMode: Text.Wrap
        maximumLineCount: 2
        Accessible.ignored: true
    }

    Symbol {
        id: mark

        x: row.width - width - 8
        anchors.verticalCenter: parent.verticalCenter
        visible: row.isChosen
        name: "checkmark"
        size: 12
        textScale: 1
        color: IslandPalette.textPrimary
    }
}
