import QtQuick
import Brillhaven

SettingsPane {
    id: pane

    // Stand-in: the talk page, which holds the hotkeys too.
    SettingsNotYet {
        title: "Talking isn't available yet"
        detail: "This version holds no spoken conversation. Its hotkeys can already be chosen."
    }

    SettingsCard {
        title: "Hotkeys"

        HotkeysSettingsBlock {}
    }

    SettingsFoldSection {
        frame: pane.frame
        title: "More voice options"
        anchor: "settings-talk"

        // Stand-in: the hearing page and the voice page.
        SettingsNotYet { title: "Hearing and voices aren't available yet" }
    }
}
