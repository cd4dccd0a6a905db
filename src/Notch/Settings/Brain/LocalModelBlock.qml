import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    LocalModelPage { id: page }

    LocalServerFields {}

    SettingsNote {
        text: page.problem
        color: IslandPalette.accentWarn
    }

    ProviderModelChips { source: page }

    SettingsModelChips {
        visible: models.length > 0
        title: page.diskTitle
        models: page.diskChips
        selected: page.selectedDiskChip
        minimumCellWidth: 180
        onPicked: label => page.pickDiskChip(label)
    }

    SettingsModelChips {
        visible: models.length > 0
        title: "Serving now"
        models: App.brain.llmDiscoveredModels
        selected: page.model
        minimumCellWidth: 130
        onPicked: model => page.pickModel(model)
    }

    SettingsLabel { text: "Custom model id" }
    ModelIdField { source: page }

    SettingsTextButton {
        text: App.brain.llmModelsLoading ? "Scanning…" : "Scan disk"
        enabled: !App.brain.llmModelsLoading
        verticalPadding: 2
        onClicked: App.brain.scanLocalModels()
    }
}
