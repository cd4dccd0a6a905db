pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Chooses the brain: first the provider, then one of its models.
FocusScope {
    id: picker

    signal selected

    focus: true

    BrainModelPickerModel {
        id: choice

        onSelected: picker.selected()
    }

    SettingsColumn {
        id: head

        Item {
            width: parent.width
            height: refresh.height

            SettingsText {
                anchors.verticalCenter: parent.verticalCenter
                text: "Choose model"
                size: 13
                weight: Font.Bold
            }

            NotchIconButton {
                id: refresh

                anchors.right: parent.right
                enabled: !choice.loading
                systemName: "arrow.clockwise"
                help: "Refresh available models"
                textScale: 1
                onClicked: choice.refresh()
            }
        }

        Row {
            spacing: 8

            SettingsText {
                id: providerLabel

                anchors.verticalCenter: parent.verticalCenter
                text: "Provider"
                color: IslandPalette.textSecondary
            }

            SettingsPicker {
                objectName: "pickerProvider"
                width: picker.width - providerLabel.width - 8
                items: choice.providers
                selectedId: choice.provider
                placeholder: "Choose…"
                Accessible.name: "Provider"
                onSelected: id => {
                    choice.chooseProvider(id)
                    search.forceActiveFocus()
                }
            }
        }

        SettingsField {
            id: search

            objectName: "pickerSearch"
            focus: true
            value: choice.query
            placeholderText: "Search models"
            KeyNavigation.down: list
            onEdited: text => choice.query = text
        }

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 12
            visible: choice.loading
            spacing: 8

            Spinner { anchors.verticalCenter: loadingLabel.verticalCenter }

            SettingsText {
                id: loadingLabel

                text: "Loading available models…"
                color: IslandPalette.textSecondary
            }
        }

        SettingsColumn {
            visible: !choice.loading && choice.models.length === 0

            SettingsNote {
                text: choice.detail || "No chat models were returned by this provider."
                size: 12
                color: IslandPalette.textSecondary
            }

            SettingsCapsuleButton {
                text: "Open Brain settings"
                onClicked: choice.openBrainSettings()
            }
        }
    }

    ListView {
        id: list

        objectName: "pickerList"
        y: head.height + 10
        width: picker.width
        height: picker.height - y
        visible: !choice.loading && choice.models.length > 0
        clip: true
        spacing: 2
        boundsBehavior: Flickable.StopAtBounds
        activeFocusOnTab: true
        highlightMoveDuration: 0
        model: choice.filtered
        Accessible.role: Accessible.List
        Accessible.name: "Models"
        T.ScrollBar.vertical: IslandScrollBar {}

        delegate: BrainModelRow {
            required property string modelData

            objectName: "model-" + modelData
            width: list.width
            text: modelData
            isChosen: modelData === App.brain.llmModelSlug
            onClicked: choice.chooseModel(modelData)
        }

        SettingsText {
            padding: 8
            visible: list.count === 0
            text: "No matching models"
            size: 12
            color: IslandPalette.textSecondary
        }
    }
}
