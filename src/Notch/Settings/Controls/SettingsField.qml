import QtQuick
import Brillhaven

/// One line of text. It shows `value` and reports what the user does: never assign its `text`.
IslandTextField {
    id: field

    required property string value
    /// For those who can't see its label.
    property string name: placeholderText
    property bool isSecret: false
    /// From the first key until Return or the loss of the focus, `value` doesn't replace what was typed.
    property bool keepsTypedText: false
    property bool isBeingTyped: false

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
    opacity: enabled ? 1 : 0.5
    echoMode: isSecret ? TextInput.Password : TextInput.Normal
    passwordCharacter: "•"
    persistentSelection: true // for the menu
    Accessible.name: name
    Accessible.description: isSecret ? name : help // Qt withholds the name of a masked field
    Component.onCompleted: showValue()
    onValueChanged: showValue()
    onTextEdited: {
        isBeingTyped = keepsTypedText
        edited(text)
        showValue()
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
