import QtQuick
import Brillhaven

/// The key of NVIDIA NIM, below a list of providers in which that is chosen.
SettingsColumn {
    id: block

    readonly property KeyField key: App.brain.nimKey

    spacing: 8

    NimKeyPage {
        id: page

        onKeyFieldWanted: field.forceActiveFocus()
    }

    SettingsDivider { padding: 3 }

    SettingsText {
        text: "NVIDIA NIM API key"
        weight: Font.DemiBold
    }

    SettingsStatusRow {
        dotColor: block.key.isBusy ? IslandPalette.accentWarn
                : block.key.isOK ? IslandPalette.accentLive : IslandPalette.accentDanger
        text: page.statusText
    }

    KeyDraftField {
        id: field

        objectName: "nimKeyField"
        key: block.key
        placeholderText: page.placeholder
        size: 11
        padding: 8
        leftPadding: 8
        rightPadding: 8
        name: "NVIDIA NIM API key"

        background: Rectangle {
            radius: 8
            color: IslandPalette.white(0.08)

            InnerBorder {
                radius: 8
                lineColor: field.activeFocus ? Qt.alpha(IslandPalette.accentLive, 0.55) : IslandPalette.white(0.12)
            }
        }
    }

    SettingsButtonRow {
        SettingsCapsuleButton {
            text: "Save & Validate"
            enabled: page.canSave
            onClicked: App.brain.saveAndValidateNim()
        }

        SettingsTextButton {
            text: block.key.isBusy ? "Checking…" : "Validate"
            enabled: !block.key.isBusy
            onClicked: App.brain.validateNim(BrainState.Loud)
        }

        ClearKeyButton {
            key: block.key
            visible: block.key.hasKey
            text: "Clear key"
        }
    }

    SettingsNote {
        text: "Get a key at build.nvidia.com · or set NVIDIA_API_KEY. Local NIM on :8000 needs no key."
        size: 8
    }

    SettingsNote {
        visible: page.isCatalogEmpty
        text: "Key valid but catalog empty — set a custom model id in Provider & model below."
        size: 8
    }

    SettingsColumn {
        visible: page.models.length > 0
        spacing: 8

        SettingsDivider { padding: 0 }

        SettingsText {
            text: "Model"
            weight: Font.DemiBold
        }

        SettingsPicker {
            objectName: "nimModelPicker"
            items: page.models
            selectedId: page.shownModel
            Accessible.name: "NIM model"
            onSelected: id => page.selectModel(id)
        }

        SettingsNote {
            text: page.catalogCaption
            size: 8
            monospaced: true
            maximumLineCount: 2
            elide: Text.ElideRight
        }
    }
}
