import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    ProviderModelPage { id: page }

    ProviderModelChips {
        source: page
        minimumCellWidth: 180
    }

    SettingsLabel { text: "Custom model id" }
    ModelIdField { source: page }
    SettingsNote { text: page.modelsNote }
}
