import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    /// The lower pages lie out of sight at first, so each is made after a frame of its own, unless one is asked for.
    property int madePages: 1
    readonly property bool isRevealing: frame.revealedAnchor !== ""

    function makeNextPage() {
        ++madePages
        Window.window?.update()
    }

    Connections {
        function onAfterAnimating() { Qt.callLater(pane.makeNextPage) }

        target: pane.Window.window
        enabled: pane.madePages < 3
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

        // Stand-in: the channels page.
        SettingsNotYet { title: "Channels aren't available yet" }
    }
}
