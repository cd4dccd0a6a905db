import QtQuick
import Brillhaven

SettingsColumn {
    PressToTypePage { id: page }

    SettingsCard {
        title: "Press to Type"

        SettingsNote { text: page.hint }

        SettingsSwitch {
            objectName: "enablePressToType"
            text: "Enable Press to Type"
            isOn: page.isEnabled
            onSwitched: isOn => page.setEnabled(isOn)
        }

        SettingsSwitch {
            objectName: "autoPaste"
            text: "Auto-paste on release"
            detail: page.autoPaste ? "Pastes into the focused app after STT" : "Only copies — you press Ctrl+V"
            enabled: page.isEnabled
            isOn: page.autoPaste
            onSwitched: isOn => page.setAutoPaste(isOn)
        }

        SettingsStatusRow {
            objectName: "dictationStatus"
            text: page.statusText
            dotColor: page.isRecording ? IslandPalette.accentDanger
                    : page.isWorking || !page.isReady ? IslandPalette.accentWarn : IslandPalette.accentLive

            SettingsTextButton {
                objectName: "setUpEngine"
                visible: page.isEnabled && !page.isReady
                text: "Set up"
                Accessible.name: "Set up the type engine"
                onClicked: SettingsUIState.selectTab("engine")
            }
        }
    }

    SettingsCard {
        title: "Paste"

        SettingsTextButton {
            text: "Test paste into front app"
            size: 11
            color: IslandPalette.accentLive
            onClicked: page.testPaste()

            HelpTip { text: "Copies a sample line and pastes into the app in front (not Brillhaven)" }
        }
    }

    SettingsLoader {
        active: page.isEnabled

        SettingsColumn {
            TypeModeCard {}
            TypeEngineCard { objectName: "settings-engine" }
            TypeBehaviorCard {}
            TypeCleanupCard {}
            TypeDictionaryCard {}
            TypeSnippetsCard {}
        }
    }

    SettingsNote {
        objectName: "dictationError"
        text: page.errorMessage
        leftPadding: 4
        rightPadding: 4
        weight: Font.Medium
        color: IslandPalette.accentDanger
    }
}
