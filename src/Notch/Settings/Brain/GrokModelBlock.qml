import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    ProviderModelPage { id: page }

    ProviderModelChips { source: page }
    SettingsLabel { text: "Custom model id" }
    ModelIdField { source: page }
    SettingsNote { text: "Uses ~/.grok OAuth (xAI)." }
}
