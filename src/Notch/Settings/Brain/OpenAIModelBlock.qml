import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    ProviderModelPage { id: page }

    ProviderModelChips { source: page }

    SettingsNote {
        text: "Sol & Spark use ChatGPT/Codex login. Priority processing speeds Sol/Luna (more quota). "
            + "Super Fast turbo uses Spark. Platform key still for Realtime/TTS + gpt-4o*."
    }

    SettingsLabel { text: "Custom model id" }
    ModelIdField { source: page }
}
