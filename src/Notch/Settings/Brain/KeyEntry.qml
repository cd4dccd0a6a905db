import QtQuick
import Brillhaven

/// A key's field over "Save key". Its children stand beside that button.
SettingsColumn {
    id: entry

    required property KeyField key
    /// For those who can't see the card: "Cursor API key".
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
                field.forceActiveFocus() // the button goes off with the emptied field, and would drop the keys
                entry.key.save()
            }
        }
    }
}
