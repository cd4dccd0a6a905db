import QtQuick
import Brillhaven

SettingsColumn {
    id: tab

    readonly property KeyField openAIKey: App.brain.openAIKey
    /// The files for providers that can run on the user's own machine.
    readonly property var modelBlocks: ({
        local: "LocalModelBlock.qml",
        nim: "NimModelBlock.qml"
    })
    readonly property var providers: page.providers
    readonly property bool hasProvider: providers.some(each => each.id === page.provider)

    AdvancedBrainPage { id: page }

    SettingsCard {
        title: "Provider & model"

        SettingsLabel { text: "Provider" }

        SettingsChoiceList {
            items: page.providers
            selectedId: page.provider
            onSelected: id => page.selectProvider(id)
        }

        SettingsLoader {
            active: page.showsNimKey

            NimBrainInlineConfig {}
        }

        Repeater {
            model: page.keyServices

            ServiceKeyConfig {}
        }

        SettingsDivider {
            visible: tab.hasProvider
            padding: 3
        }

        Loader {
            objectName: "providerModelBody"
            width: parent.width
            active: tab.hasProvider
            visible: active
            source: tab.modelBlocks[page.provider] ?? "ServiceModelBlock.qml"
        }
    }

    SettingsCard {
        title: "Status"

        BrainStatusRow {
            text: page.statusText
            onCheckWanted: page.check()
        }

        SettingsLabel {
            text: page.modeBadge
            monospaced: true
        }
    }

    SettingsCard {
        title: "Assistant mode"

        SettingsChoiceList {
            items: page.modes
            selectedId: page.mode
            onSelected: id => page.selectMode(id)
        }
    }

    SettingsCard {
        title: "OpenAI credentials"

        KeyStatusRow { key: tab.openAIKey }
        SettingsNote { text: "API key or ChatGPT OAuth (Codex). Used for Realtime, cloud TTS, and OpenAI brain." }

        KeyEntry {
            key: tab.openAIKey
            name: "OpenAI API key"
            placeholder: "sk-… paste API key"

            ClearKeyButton {
                key: tab.openAIKey
                Accessible.description: "OpenAI API key"
            }
        }

        SettingsButtonRow {
            enabled: !tab.openAIKey.isBusy

            SettingsTextButton {
                text: tab.openAIKey.isBusy ? "Working…" : "Sign in with ChatGPT"
                onClicked: App.brain.beginOpenAIOAuthLogin()
            }

            SettingsTextButton {
                text: "Recheck"
                onClicked: App.brain.recheckOpenAIOAuth()
            }

            SettingsTextButton {
                text: "Test"
                onClicked: App.brain.testOpenAIConnection()
            }
        }

        KeyMessage { key: tab.openAIKey }

        SettingsNote {
            text: "Keyring + ~/.brillhaven/openai.env · OAuth ~/.codex/auth.json"
            size: 8
        }
    }

    SettingsLoader {
        active: page.showsLocalStack

        SettingsCard {
            title: "Local stack"

            LocalStackPanel {}
        }
    }
}
