import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    BasicTalkSettingsTab {}

    SettingsFoldSection {
        frame: pane.frame
        title: "More voice options"
        anchor: "settings-talk"

        SettingsColumn {
            HearingSettingsTab {}
            VoiceSettingsTab {}
        }
    }
}
