import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    /// The pages further down are out of sight at first, so they are made one after the other, unless a section is
    /// asked for.
    property int madePages: 1
    readonly property bool isRevealing: frame.revealedAnchor !== ""

    Timer {
        interval: 50
        repeat: true
        running: pane.madePages < 3
        onTriggered: ++pane.madePages
    }

    GuardrailsSettingsTab { objectName: "settings-guardrails" }

    SettingsLoader {
        active: pane.madePages >= 2 || pane.isRevealing

        ToolsSettingsTab { objectName: "settings-tools" }
    }

    SettingsLoader {
        active: pane.madePages >= 3 || pane.isRevealing

        ConnectorsSettingsTab { objectName: "settings-connectors" }
    }

    SettingsFoldSection {
        frame: pane.frame
        title: "Channels"
        anchor: "settings-channels"

        ChannelsSettingsTab {}
    }
}
