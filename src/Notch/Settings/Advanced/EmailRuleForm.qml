pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A new e-mail rule.
SettingsColumn {
    id: form

    required property var actions
    required property string refusal

    readonly property var empty: ["Invoice watch", "", "", "summarize", "Summarize and flag anything urgent."]
    property string ruleName: empty[0]
    property string sender: empty[1]
    property string subject: empty[2]
    property string action: empty[3]
    property string instructions: empty[4]

    function clear() { [ruleName, sender, subject, action, instructions] = empty }
    function keep() { SettingsUIState.keepUnfinished("rule", [ruleName, sender, subject, action, instructions]) }

    spacing: 6
    Component.onCompleted: {
        const texts = SettingsUIState.unfinished("rule")
        if (texts.length > 0)
            [ruleName, sender, subject, action, instructions] = texts
    }
    onRuleNameChanged: keep()
    onSenderChanged: keep()
    onSubjectChanged: keep()
    onActionChanged: keep()
    onInstructionsChanged: keep()

    SettingsLabel { text: "New rule" }
    SettingsField {
        placeholderText: "Name"
        value: form.ruleName
        onEdited: text => form.ruleName = text
    }
    SettingsField {
        placeholderText: "Sender email or name (comma-separated)"
        value: form.sender
        onEdited: text => form.sender = text
    }
    SettingsNote {
        text: form.refusal
        color: IslandPalette.accentWarn
    }
    SettingsField {
        placeholderText: "Subject contains"
        value: form.subject
        onEdited: text => form.subject = text
    }
    SettingsField {
        placeholderText: "Instructions (job once)"
        value: form.instructions
        onEdited: text => form.instructions = text
    }
    SettingsButtonRow {
        spacing: 4

        Repeater {
            model: form.actions.length

            SettingsTextButton {
                required property int index
                readonly property bool isSelected: form.actions[index].id === form.action

                text: form.actions[index].title
                size: 9
                horizontalPadding: 7
                radius: height / 2
                color: isSelected ? IslandPalette.textPrimary : IslandPalette.textMuted
                fill: isSelected ? Qt.alpha(IslandPalette.accentLive, 0.28) : IslandPalette.white(0.06)
                spokenRole: Accessible.RadioButton
                spokenChecked: isSelected
                onClicked: form.action = form.actions[index].id
            }
        }
    }
}
