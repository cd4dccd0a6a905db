import QtQuick
import Brillhaven

SettingsModelChips {
    /// A `ProviderModelPage`, or one that builds on it.
    required property var source

    title: source.modelsTitle
    models: source.models
    selected: source.model
    onPicked: model => source.pickModel(model)
}
