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
            detail: page.autoPaste ? "Pastes into the focused app after STT" : "Only copies — you press ⌘V"
            enabled: page.isEnabled
            isOn: page.autoPaste
            onSwitched: isOn => page.setAutoPaste(isOn)
        }

        SettingsStatusRow {
            objectName: "dictationStatus"
            text: page.statusText
            dotColor: page.isRecording ? IslandPalette.accentDanger
                    : page.isWorking ? IslandPalette.accentWarn : IslandPalette.accentLive
        }
    }

    SettingsCard {
        title: "Permissions (required for paste)"

        SettingsStatusRow {
            text: page.axTrusted ? "Accessibility: on — paste can reach other apps"
                                 : "Accessibility: off — macOS blocks auto-paste"
            color: IslandPalette.textPrimary
            dotColor: page.axTrusted ? IslandPalette.accentLive : IslandPalette.accentDanger
        }

        SelectableNote {
            text: page.requestingCopyLine
            monospaced: true
        }

        SettingsNote {
            visible: !page.axTrusted
            text: "Without Accessibility, release only copies text. Enable Brillhaven, then click Test paste."
            color: IslandPalette.accentWarn
        }

        SettingsButtonRow {
            spacing: 8

            SettingsTextButton { text: "Grant Accessibility"; size: 11; onClicked: page.grantAccessibility() }
            SettingsTextButton { text: "Open Microphone Settings"; size: 11; onClicked: page.openMicrophoneSettings() }
            SettingsTextButton { text: "Copy reset commands"; size: 11; onClicked: page.copyResetCommands() }
            SettingsTextButton { text: "Refresh"; size: 11; color: IslandPalette.textMuted; onClicked: page.refresh() }
        }

        SettingsTextButton {
            text: "Test paste into front app"
            size: 11
            color: IslandPalette.accentLive
            onClicked: page.testPaste()

            HelpTip { text: "Copies a sample line and pastes into the app in front (not Brillhaven)" }
        }

        SelectableNote { text: page.resetGuidance }
    }

    SettingsLoader {
        active: page.isEnabled

        SettingsColumn {
            TypeEngineCard {}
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

    component SelectableNote: SelectableText {
        width: parent?.width ?? 0
        font.pixelSize: 9
        color: IslandPalette.textFaint
    }
}
