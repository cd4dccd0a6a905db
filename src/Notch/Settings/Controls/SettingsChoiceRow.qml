import QtQuick
import Brillhaven

/// One row of a list of choices.
SettingsButton {
    id: row

    /// A `SettingsChoice`.
    required property var choice
    required property bool isSelected
    /// The line above it would stick out at the corners of a chosen row.
    required property bool hasLine

    objectName: "choice-" + choice.id
    height: Math.max(40, caption.height + 18)
    text: choice.title
    radius: 8
    fill: Qt.alpha(IslandPalette.accentInfo, isSelected ? 0.12 : 0)
    spokenRole: Accessible.RadioButton
    Accessible.description: caption.detail
    spokenChecked: isSelected

    Rectangle {
        x: 34
        y: -1
        width: parent.width - x
        height: 1
        visible: row.hasLine
        color: IslandPalette.white(0.05)
    }

    Symbol {
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        name: row.isSelected ? "checkmark.circle.fill" : "circle"
        size: 13
        color: row.isSelected ? IslandPalette.accentInfo : IslandPalette.textFaint
    }

    SettingsCaption {
        id: caption

        x: 34
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - x - 8
        title: row.text
        detail: row.choice.detail ?? ""
        isSpoken: false
    }
}
