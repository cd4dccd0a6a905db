import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    Component.onCompleted: App.brain.openPage()

    BasicBrainSettingsTab {}

    SettingsFoldSection {
        frame: pane.frame
        title: "Advanced"
        anchor: "settings-brain"

        BrainSettingsTab {}
    }
}
