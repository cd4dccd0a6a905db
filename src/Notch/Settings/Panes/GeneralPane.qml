import QtQuick
import Brillhaven

SettingsPane {
    // Stand-in: the system page.
    SettingsNotYet {
        title: "The general settings aren't available yet"
        detail: "This version of Brillhaven has no page for them."
    }
}
