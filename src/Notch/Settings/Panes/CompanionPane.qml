import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    // Stand-in: the look page.
    SettingsNotYet {
        title: "Avatars aren't available yet"
        detail: "This version of Brillhaven shows no face."
    }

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
