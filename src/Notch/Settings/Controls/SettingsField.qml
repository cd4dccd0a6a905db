import QtQuick
import Brillhaven

/// One line of text. It shows `value` and reports what the user types: never assign its `text`.
IslandTextField {
    id: field

    required property string value
    /// Tells a screen reader what is asked for.
    property string name: placeholderText
    /// Must not change once the field is made.
    property bool isSecret: false
    /// True from the first key until Return or the loss of the focus. Until then a `value` that results from the
    /// typing, such as the default for an emptied field, doesn't replace the typed text.
    property bool isBeingTyped: false
    property bool isReporting: false
    /// While the user types, no new `value` at all replaces the typed text.
    property bool keepsTypedText: false

    signal edited(string text)
    signal submitted
    /// Sent after Return, and when the focus is lost.
    signal finished

    function showValue() {
        if (isBeingTyped || text === value)
            return
        text = value
        if (!activeFocus)
            cursorPosition = 0
    }

    function finish() {
        isBeingTyped = false
        finished()
        showValue()
    }

    width: parent?.width ?? 0
    padding: 6
    size: monospaced ? 10 : 11
    weight: monospaced ? Font.Normal : Font.Medium
    fill: IslandPalette.white(0.06)
    placeholderTextColor: IslandPalette.cardFaintInk
    opacity: enabled ? 1 : 0.5
    echoMode: isSecret ? TextInput.Password : TextInput.Normal
    passwordCharacter: "•"
    persistentSelection: true // keeps the selection while the menu is open
    Accessible.name: name
    Component.onCompleted: {
        if (isSecret)
            SecretFields.conceal(field, name)
        showValue()
    }
    onValueChanged: {
        if (!isReporting && !keepsTypedText)
            isBeingTyped = false
        showValue()
    }
    onTextEdited: {
        isBeingTyped = isReporting = true
        edited(text)
        isReporting = false
    }
    onAccepted: {
        submitted()
        finish()
    }
    onActiveFocusChanged: {
        if (activeFocus || menuArea.isOpen)
            return
        deselect()
        finish()
    }

    SettingsFieldMenu {
        id: menuArea

        field: field
    }
}
