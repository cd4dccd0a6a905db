import QtQuick
import Brillhaven

SettingsCard {
    id: card

    readonly property KeyField key: App.brain.openAIKey

    title: "OpenAI key"

    KeyStatusRow { key: card.key }

    KeyEntry {
        key: card.key
        name: "OpenAI API key"
        placeholder: "sk-… paste API key"

        SettingsTextButton {
            text: "Sign in with ChatGPT"
            onClicked: App.brain.beginOpenAIOAuthLogin()
        }

        SettingsTextButton {
            text: card.key.isOK ? "Test" : "Recheck"
            enabled: !card.key.isBusy
            Accessible.description: card.key.isOK ? "Whether OpenAI takes the key or sign-in" : "Whether you have signed in"
            onClicked: card.key.isOK ? App.brain.testOpenAIConnection() : App.brain.recheckOpenAIOAuth()
        }
    }

    KeyMessage { key: card.key }
}
