import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 10

    ChannelsPage { id: page }

    SettingsCard {
        title: "Messaging gateway"

        SettingsStatusRow {
            dotColor: page.isOnline ? IslandPalette.green : IslandPalette.amber
            text: page.statusLine

            SettingsTextButton {
                text: "Refresh"
                color: IslandPalette.green
                onClicked: page.refresh()
            }
            SettingsTextButton {
                enabled: page.canRestart
                text: page.isBusy ? "…" : "Restart"
                onClicked: page.restart()
            }
        }
        SettingsNote {
            text: page.caption
            monospaced: true
        }
        SettingsNote {
            text: page.lastError
            color: IslandPalette.red
        }
    }

    SettingsCard {
        title: "Telegram"

        SettingsSwitch {
            text: "Telegram bot (Vaviru method)"
            detail: "Clears any webhook set on the bot."
            isOn: page.isTelegramOn
            onSwitched: isOn => page.switchTelegram(isOn)
        }
        SettingsStatusRow {
            dotColor: page.isTelegramLive ? IslandPalette.green : IslandPalette.amber
            text: page.telegramStatus
        }
        SettingsField {
            placeholderText: "Bot token (BotFather)"
            isSecret: true
            monospaced: true
            value: page.telegramTokenDraft
            onEdited: text => page.editTelegramToken(text)
            onSubmitted: page.saveAndRestartGateway()
        }
        SettingsField {
            placeholderText: "Allowed user ids (optional)"
            monospaced: true
            value: page.telegramAllowDraft
            onEdited: text => page.editTelegramAllowlist(text)
            onSubmitted: page.saveAndRestartGateway()
        }
        SettingsNote {
            visible: page.refusesTelegramList
            text: "* is refused. Pair with a code shown here, or list numeric user ids."
            color: IslandPalette.red
        }
        SettingsNote {
            visible: page.namesInTelegramList !== ""
            text: "Only numeric user ids count, not " + page.namesInTelegramList + ". Pair with a code if you don't know the number."
            color: IslandPalette.red
        }
        SettingsNote {
            visible: !page.refusesTelegramList && !page.isTelegramListEmpty
            text: "Remote chats are read-only and cannot approve tools."
        }
        SettingsNote {
            visible: page.isTelegramListEmpty
            text: "Empty does not pair the first person who messages the bot. Generate a code, send it from Telegram, then confirm on this computer."
            color: IslandPalette.blue
        }
        SettingsTextButton {
            text: "New pairing code"
            color: IslandPalette.green
            onClicked: page.issuePairingCode()
        }
        SettingsColumn {
            visible: page.pairingCode !== ""
            spacing: 2

            SettingsText {
                text: page.pairingCode
                size: 18
                weight: Font.Bold
                monospaced: true
            }
            SettingsNote { text: page.pairingNote }
        }
        SettingsColumn {
            visible: page.pendingUserId !== ""
            spacing: 2

            SettingsNote {
                text: "Telegram user " + page.pendingUserId + " sent the pairing code."
                size: 10
                weight: Font.Medium
                color: IslandPalette.amber
            }
            SettingsButtonRow {
                spacing: 12

                SettingsTextButton {
                    objectName: "confirmPairing"
                    text: "Confirm on this computer"
                    color: IslandPalette.green
                    onClicked: page.confirmPairing()
                }
                SettingsTextButton {
                    objectName: "rejectPairing"
                    text: "Reject"
                    color: IslandPalette.red
                    onClicked: page.rejectPairing()
                }
            }
        }
    }

    SettingsTextButton {
        text: "Save & restart gateway"
        color: IslandPalette.green
        onClicked: page.saveAndRestartGateway()
    }
}
