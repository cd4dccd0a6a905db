import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    GuardrailsSettingsTab { objectName: "settings-guardrails" }
    ToolsSettingsTab { objectName: "settings-tools" }
    ConnectorsSettingsTab { objectName: "settings-connectors" }

    SettingsFoldSection {
        frame: pane.frame
        title: "Channels"
        anchor: "settings-channels"

        // Stand-in: the channels page.
        SettingsNotYet { title: "Channels aren't available yet" }
    }
}
