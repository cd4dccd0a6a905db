import QtQuick
import Brillhaven

SettingsCard {
    title: "OpenAI key"

    KeyStatusRow { key: App.brain.openAIKey }

    KeyEntry {
        key: App.brain.openAIKey
        name: "OpenAI API key"
        placeholder: "sk-… paste API key"

        SettingsTextButton {
            text: "Sign in with ChatGPT"
            onClicked: App.brain.beginOpenAIOAuthLogin()
        }

        SettingsTextButton {
            text: "Test"
            enabled: App.brain.openAIKey.isOK && !App.brain.openAIKey.isBusy
            Accessible.description: "Whether OpenAI takes the key or sign-in"
            onClicked: App.brain.testOpenAIConnection()
        }
    }

    KeyMessage { key: App.brain.openAIKey }
}
