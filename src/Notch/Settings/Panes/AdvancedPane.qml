import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    // Stand-in: the guardrails page.
    SettingsNotYet {
        objectName: "settings-guardrails"
        title: "Guardrails can't be changed here yet"
    }

    // Stand-in: the tools page.
    SettingsNotYet {
        objectName: "settings-tools"
        title: "Tools can't be changed here yet"
    }

    // Stand-in: the connectors page.
    SettingsNotYet {
        objectName: "settings-connectors"
        title: "Connectors can't be changed here yet"
    }

    SettingsFoldSection {
        frame: pane.frame
        title: "Channels"
        anchor: "settings-channels"

        // Stand-in: the channels page.
        SettingsNotYet { title: "Channels aren't available yet" }
    }
}
