pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    SystemPage { id: page }

    SettingsCard {
        title: "Setup"

        SettingsNote { text: "Microphone, Accessibility, then an optional brain." }
        SettingsCapsuleButton {
            text: "Run setup again"
            onClicked: page.runSetup()
        }
    }

    SettingsCard {
        title: "Updates"
        visible: AppUpdateService.canCheck

        SettingsNote {
            text: AppUpdateService.lastCheckDetail
            size: 11
            color: IslandPalette.textPrimary
        }
        SelectableText {
            visible: AppUpdateService.latestVersion !== undefined
            text: "Checks daily."
            size: 9
            color: IslandPalette.textFaint
        }
        SettingsButtonRow {
            SettingsCapsuleButton {
                enabled: !AppUpdateService.isChecking
                text: enabled ? "Check for Updates" : "Checking…"
                onClicked: AppUpdateService.checkNow()
            }
            SettingsTextButton {
                visible: String(AppUpdateService.downloadURL) !== ""
                text: "Download latest"
                onClicked: AppUpdateService.openDownload()
            }
        }
    }

    SettingsCard {
        title: "Voice profile"

        SettingsNote {
            text: page.voiceProfileLine
            size: 11
            color: page.isVoiceProfileReady ? IslandPalette.green : IslandPalette.textSecondary
        }
        SettingsButtonRow {
            SettingsTextButton {
                text: page.hasVoiceSamples ? "Re-record in wizard" : "Record in wizard"
                onClicked: page.recordVoiceProfile()
            }
            SettingsTextButton {
                visible: page.hasVoiceSamples
                text: "Delete profile"
                color: IslandPalette.accentDanger
                onClicked: page.deleteVoiceProfile()
            }
        }
    }

    SettingsCard {
        title: "Text size"

        SettingsNote { text: "Scales the island's Chat, session cards and labels." }
        SettingsChoiceList {
            items: page.textSizes
            selectedId: page.textSize
            onSelected: id => page.selectTextSize(id)
        }
        SettingsNote {
            text: page.sampleLine
            size: 11
            color: IslandPalette.textSecondary
        }
    }

    SettingsCard {
        title: "Island footer"

        SettingsNote { text: "CPU · RAM · disk in the island's footer." }
        SettingsChoiceList {
            items: page.monitorStyles
            selectedId: page.monitorStyle
            onSelected: id => page.selectMonitorStyle(id)
        }
        SettingsSwitch {
            text: "Pin session and weekly quotas"
            detail: "Pins every published window open. Otherwise each provider shows its fullest window, and hovering "
                    + "Usage reveals the others and the percentages."
            isOn: App.quotas.pinQuotaWindows
            onSwitched: isOn => App.quotas.pinQuotaWindows = isOn
        }
        SettingsNote { text: "Hide usage for accounts you don’t have (Grok, Cursor, Codex, Claude)." }
        Repeater {
            model: page.quotaMeters.length

            Item {
                id: meter

                required property int index
                readonly property switchRow row: page.quotaMeters[index]

                width: parent.width
                height: toggle.height

                SettingsText {
                    anchors.verticalCenter: parent.verticalCenter
                    text: meter.row.label
                }
                SettingsBorderedButton {
                    id: toggle

                    anchors.right: parent.right
                    text: meter.row.isOn ? "Hide" : "Show"
                    Accessible.name: text + " " + meter.row.label
                    onClicked: page.switchQuotaMeter(meter.index, !meter.row.isOn)
                }
            }
        }
    }

    SettingsCard {
        title: "Guardrails"

        SettingsNote { text: "Tool unlock, approval posture, browser control, and confirmations." }
        SettingsTextButton {
            text: "Open Guardrails →"
            onClicked: SettingsUIState.selectTab("guardrails")
        }
    }

    SettingsCard {
        title: "Session watches"

        SettingsNote { text: "Watch island agents without a new chat turn — CI, waits, stuck runs." }
        Repeater {
            model: page.watches.length

            SettingsSwitch {
                required property int index
                readonly property switchRow row: page.watches[index]

                enabled: row.isEnabled
                text: row.label
                detail: row.footnote
                isOn: row.isOn
                onSwitched: isOn => page.switchWatch(index, isOn)
            }
        }
    }

    SettingsCard {
        title: "Accessibility"

        SettingsStatusRow {
            dotColor: page.isAccessibilityOn ? IslandPalette.green : IslandPalette.amber
            text: page.isAccessibilityOn ? "On" : "Off"

            SettingsBorderedButton {
                visible: !page.isAccessibilityOn
                text: "Enable"
                onClicked: page.switchAccessibilityOn()
            }
        }
        SettingsNote { text: "Window actions, and text at the cursor. Programs that already run notice it when restarted." }
    }
}
