import QtQuick
import Brillhaven

/// The key of the chosen provider, if that lies in a file. It stands below the list of providers.
SettingsColumn {
    id: block

    required property string modelData ///< the provider
    readonly property KeyField key: App.brain.serviceKey(modelData)

    spacing: 8

    SettingsDivider { padding: 3 }

    SettingsText {
        text: block.key.name
        weight: Font.DemiBold
    }

    KeyStatusRow { key: block.key }

    KeyDraftField {
        id: field

        objectName: "serviceKeyField"
        key: block.key
        placeholderText: block.key.placeholder
        name: block.key.name
    }

    SettingsButtonRow {
        SettingsCapsuleButton {
            text: "Save & Test"
            enabled: block.key.draft.trim() !== ""
            onClicked: {
                field.forceActiveFocus() // saving disables the button, which would lose the focus
                block.key.save()
            }
        }

        SettingsTextButton {
            text: block.key.isBusy ? "Testing…" : "Test"
            enabled: block.key.hasKey && !block.key.isBusy
            onClicked: App.brain.testService(block.modelData)
        }

        ClearKeyButton {
            key: block.key
            visible: block.key.hasKey
            text: "Clear key"
        }
    }

    KeyMessage { key: block.key }

    SettingsNote {
        text: block.key.note
        size: 8
    }
}
