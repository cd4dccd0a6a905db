pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    GuardrailsPage { id: page }

    SettingsTopic { text: "Guardrails" }

    SettingsCard {
        title: "Allow tools"

        SettingsNote { text: "Unlocks gated tools, but no commands, on this computer for the grant length. A chat phrase or remote message cannot." }
        SettingsStatusRow {
            dotColor: page.hasActiveGrant ? IslandPalette.accentLive : IslandPalette.accentWarn
            text: page.toolGrantStatusLabel
        }
        SettingsButtonRow {
            SettingsCapsuleButton {
                text: "Allow tools"
                onClicked: page.allowTools()
            }
            SettingsTextButton {
                text: "Lock"
                onClicked: page.lockTools()
            }
        }
        SettingsNote {
            text: "A Yes on its card, or the exact phrase “allow tools”, approves one waiting call. “lock tools” revokes a grant."
        }
        SettingsNote {
            text: page.waitingLine
            monospaced: true
            color: IslandPalette.accentWarn
            maximumLineCount: 3
            elide: Text.ElideRight
        }
    }

    SettingsCard {
        title: "Approval posture"

        SettingsChoiceList {
            items: page.postures
            selectedId: page.posture
            onSelected: id => page.selectPosture(id)
        }
        SettingsLabel { text: "Grant length" }
        SettingsButtonRow {
            Repeater {
                model: page.grantLengths

                SettingsCapsuleButton {
                    required property int modelData
                    readonly property bool isChosen: modelData === page.grantMinutes

                    text: modelData + "m"
                    color: isChosen ? IslandPalette.textOnAccent : IslandPalette.textSecondary
                    fill: isChosen ? IslandPalette.accentLive : IslandPalette.white(0.08)
                    spokenRole: Accessible.RadioButton
                    spokenChecked: isChosen
                    onClicked: page.selectGrantMinutes(modelData)
                }
            }
        }
    }

    BrowserControlCard {}

    SettingsCard {
        visible: page.reviewsTalk
        title: "Confirm before send"

        SettingsSwitch {
            text: "Confirm with Enter before sending to " + App.companion.companionName
            isOn: page.confirmsTalk
            onSwitched: isOn => page.switchConfirmTalk(isOn)
        }
        SettingsSwitch {
            visible: page.confirmsTalk
            text: "Skip confirm for micro commands only"
            detail: "e.g. “continue”, “stop”, “yes” — full requests still need ↵"
            isOn: page.skipsConfirmForMicroCommands
            onSwitched: isOn => page.switchSkipConfirm(isOn)
        }
    }

    SettingsCard {
        title: "Silent work"

        SettingsNote { text: "Chat and session cards still update. No spoken alerts for watches or mail." }
        SettingsSwitch {
            text: "Silent work mode"
            isOn: App.presentation.silentWorkMode
            onSwitched: isOn => App.presentation.applySilentWorkMode(isOn)
        }
    }

    SettingsCard {
        title: "Desktop hands"

        SettingsSwitch {
            text: "Allow sensitive apps (1Password, KeePassXC, …)"
            isOn: page.allowsSensitiveApps
            onSwitched: isOn => page.switchSensitiveApps(isOn)
        }
        SettingsSwitch {
            text: "Show desktop control banner"
            isOn: page.showsDesktopBanner
            onSwitched: isOn => page.switchDesktopBanner(isOn)
        }
        SettingsNote {
            text: "Audit log: ~/.brillhaven/desktop-audit.jsonl"
            monospaced: true
        }
    }

    SettingsCard {
        title: "Region screenshot → chat"

        SettingsSwitch {
            text: "Left Ctrl + Left Super + drag to capture"
            detail: "Hold Left Ctrl and Left Super and drag a box. Opens Chat with a screenshot preview."
            isOn: page.capturesRegions
            onSwitched: isOn => page.switchRegionScreenshot(isOn)
        }
        SettingsButtonRow {
            SettingsTextButton {
                text: "Test capture active display"
                onClicked: page.testCapture()
            }
        }
    }

    SettingsCard {
        title: "History & local data"

        SettingsButtonRow {
            SettingsTextButton {
                text: "Clear Press-to-Type history"
                color: IslandPalette.accentDanger
                onClicked: page.clearDictationHistory()
            }
            SettingsTextButton {
                text: "Clear island Chat"
                color: IslandPalette.accentDanger
                onClicked: page.clearIslandChat()
            }
        }
    }
}
