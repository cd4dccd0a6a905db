import QtQuick
import Brillhaven

SettingsColumn {
    HearingPage { id: page }
    TalkPage { id: talkPage }

    SettingsCard {
        title: "Hotkeys"

        HotkeyRecapRow {
            key: page.typeKey
            title: "Press to Type"
            detail: "Hold, dictate, release into the focused field using your Type engine."
        }

        HotkeyRecapRow {
            key: page.talkKey
            title: "Press to Talk"
            detail: page.talkKeyDetail
        }

        SettingsNote {
            text: "The Talk shortcut opens the island's Chat. HUD Talk has a separate shortcut under Companion › Floating HUD."
        }
    }

    SettingsCard {
        title: "Talk mode"

        SettingsChoiceList {
            items: talkPage.modeRows
            selectedId: talkPage.mode
            onSelected: id => talkPage.selectMode(id)
        }
    }

    SettingsCard {
        visible: talkPage.usesSpeechEngine
        title: "Speech-to-text (Rivudero)"

        SettingsNote { text: "Talk uses the same STT engine as Press-to-Type." }

        TalkEngineChoice {
            statusSize: 10
            statusColor: IslandPalette.textMuted
        }
    }

    SettingsCard {
        title: "Long answers · digest + walkthrough"

        SettingsNote {
            text: "Long model replies get a key-points digest. Voice: “walk me through this”, “summarize this”, “show full details”."
        }

        SettingsSwitch {
            text: "Auto-digest long replies"
            isOn: page.digestsLongReplies
            onSwitched: isOn => page.setDigestsLongReplies(isOn)
        }

        SettingsLabel { text: page.thresholdLine }

        Row {
            spacing: 8

            SettingsText {
                anchors.verticalCenter: parent.verticalCenter
                text: "Words"
                size: 10
            }

            SettingsBorderedButton {
                text: "−"
                autoRepeat: true
                Accessible.name: "Fewer words"
                onClicked: page.stepWordThreshold(-1)
            }

            SettingsBorderedButton {
                text: "+"
                autoRepeat: true
                Accessible.name: "More words"
                onClicked: page.stepWordThreshold(1)
            }
        }

        SettingsLabel { text: "Default read mode" }

        SettingsChoiceList {
            items: page.readModes
            selectedId: page.readMode
            onSelected: id => page.selectReadMode(id)
        }

        SettingsLabel { text: "STT aliases (rock=grok, …)" }

        SettingsField {
            name: "STT aliases"
            placeholderText: "rock=grok, crock=grok"
            monospaced: false
            value: page.aliases
            onEdited: text => page.editAliases(text)
        }

        SettingsSwitch {
            text: "Clarify ambiguous “rock”/Grok-like phrases"
            isOn: page.clarifiesPhrases
            onSwitched: isOn => page.setClarifiesPhrases(isOn)
        }

        SettingsNote {
            text: page.lastHeardLine
            monospaced: true
            color: IslandPalette.textMuted
            maximumLineCount: 2
            elide: Text.ElideRight
        }
    }

    SettingsCard {
        title: "Talk"

        SettingsStatusRow {
            dotColor: IslandPalette.textFaint
            text: "Wake word off — hold " + App.presentation.talkKey
            color: IslandPalette.textPrimary
        }
    }
}
