import QtQuick
import Brillhaven

/// The field of a key, above a "Save key" button. Children are put beside that button.
SettingsColumn {
    id: entry

    required property KeyField key
    /// Tells a screen reader which key it is: "Cursor API key".
    required property string name
    required property string placeholder
    default property alias actions: buttons.data

    spacing: 8

    KeyDraftField {
        id: field

        objectName: "keyField"
        key: entry.key
        placeholderText: entry.placeholder
        name: entry.name
    }

    SettingsButtonRow {
        id: buttons

        SettingsCapsuleButton {
            objectName: "saveKey"
            text: "Save key"
            enabled: entry.key.draft.trim() !== ""
            Accessible.description: entry.name
            onClicked: {
                field.forceActiveFocus() // saving disables the button, which would lose the focus
                entry.key.save()
            }
        }
    }
}
