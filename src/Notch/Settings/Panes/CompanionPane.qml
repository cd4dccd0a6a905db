import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    LookSettingsTab {}

    SettingsFoldSection {
        frame: pane.frame
        title: "Floating HUD"
        anchor: "settings-look"

        HudSettingsTab {}
    }

    SettingsFoldSection {
        frame: pane.frame
        title: "Personality"
        anchor: "settings-soul"

        SoulSettingsTab {}
    }
}
