import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 14

    TalkPage { id: page }

    SettingsSection {
        title: "Talk mode"

        SettingsModeCards {
            items: page.modes
            selectedId: page.mode
            onSelected: id => page.selectMode(id)
        }
    }

    SettingsSection {
        visible: page.usesSpeechEngine
        title: "Speech-to-text"
        footer: "Talk and Type share one engine. Local engines need a model download and warm-up."

        SettingsGroupedCard { TalkEngineChoice {} }
    }

    SettingsSection {
        title: "Hotkeys"
        footer: "Hold the talk key while you speak — release to send."

        SettingsGroupedCard { HotkeysSettingsBlock {} }
    }

    SettingsSection {
        visible: page.reviewsTalk
        title: "Press to Talk"

        SettingsGroupedCard {
            SettingsNavRow {
                title: "Confirm before send"
                detail: "Configured in Advanced › Guardrails."
                actionTitle: "Open"
                onActivated: SettingsUIState.selectTab("guardrails")
            }
        }
    }

    SettingsSection {
        title: "Agent voice (TTS)"

        SettingsChoiceList {
            standalone: true
            items: page.engines
            selectedId: page.engine
            onSelected: id => page.chooseEngine(id)
        }

        SettingsGroupedCard {
            objectName: "edgeVoicePicker"
            visible: page.engine === "edge"

            EdgeVoicePicker {}
        }
    }

    SettingsSection {
        title: "Spoken detail"
        footer: "Chat text is unchanged."

        SettingsChoiceList {
            standalone: true
            items: page.verbosities
            selectedId: page.verbosity
            onSelected: id => page.chooseVerbosity(id)
        }
    }

    SettingsSection {
        title: "Organize sessions"
        footer: "Detach multi-tabs and tile active agent terminals on the current display."

        SettingsGroupedCard {
            SettingsTextButton {
                text: "Organize now"
                size: 11
                onClicked: page.organizeSessions()
            }
        }
    }
}
