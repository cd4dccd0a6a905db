import QtQuick
import Brillhaven

/// One line of text. It shows `value` and reports what the user does: never assign its `text`.
IslandTextField {
    id: field

    required property string value
    /// For those who can't see its label.
    property string name: placeholderText
    /// It must not change once the field is made.
    property bool isSecret: false
    /// From the first key until Return or the loss of the focus, a `value` that comes of the typing, such as the default
    /// for an emptied field, doesn't replace what was typed.
    property bool isBeingTyped: false
    property bool isReporting: false
    /// Nor does any other.
    property bool keepsTypedText: false

    signal edited(string text)
    signal submitted
    /// After Return, and when the focus has gone.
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
    textScale: 1
    fill: IslandPalette.white(0.06)
    placeholderTextColor: IslandPalette.cardFaintInk
    opacity: enabled ? 1 : 0.5
    echoMode: isSecret ? TextInput.Password : TextInput.Normal
    passwordCharacter: "•"
    persistentSelection: true // for the menu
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
