import QtQuick
import Brillhaven

/// Where the user's own server is, on this machine or elsewhere, and its key.
SettingsColumn {
    spacing: 8

    LocalModelPage { id: page }

    SettingsLabel { text: "Base URL" }

    SettingsField {
        objectName: "baseURLField"
        value: page.baseURL
        placeholderText: page.baseURLPlaceholder
        monospaced: true
        name: "Base URL"
        onEdited: text => page.editBaseURL(text)
        onFinished: page.commitBaseURL()
    }

    SettingsLabel { text: "Optional API key" }

    SettingsField {
        value: page.apiKey
        placeholderText: "blank for Ollama"
        isSecret: true
        monospaced: true
        name: "Optional API key"
        onEdited: text => page.editAPIKey(text)
        onFinished: App.brain.recheckHealth()
    }
}
