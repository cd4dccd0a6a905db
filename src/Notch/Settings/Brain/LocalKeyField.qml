import QtQuick
import Brillhaven

SettingsField {
    required property LocalModelPage source

    value: source.apiKey
    placeholderText: "blank for Ollama"
    isSecret: true
    monospaced: true
    name: "Optional API key"
    onEdited: text => source.editAPIKey(text)
    onFinished: App.brain.recheckHealth()
}
