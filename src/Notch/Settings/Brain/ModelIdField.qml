import QtQuick
import Brillhaven

SettingsField {
    /// A `ProviderModelPage`, or one that builds on it.
    required property var source

    objectName: "modelField"
    value: source.model
    placeholderText: source.modelPlaceholder
    monospaced: true
    keepsTypedText: true
    name: "Custom model id"
    onEdited: text => source.editModel(text)
    onSubmitted: source.submitModel()
}
