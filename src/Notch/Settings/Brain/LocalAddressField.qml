import QtQuick
import Brillhaven

SettingsField {
    required property LocalModelPage source

    objectName: "baseURLField"
    value: source.baseURL
    placeholderText: source.baseURLPlaceholder
    monospaced: true
    name: "Base URL"
    onEdited: text => source.editBaseURL(text)
    onFinished: source.commitBaseURL()
}
