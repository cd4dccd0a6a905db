import QtQuick
import Brillhaven

SettingsPane {
    // Stand-in: the press-to-type page.
    SettingsNotYet {
        title: "Press-to-type isn't available yet"
        detail: "This version of Brillhaven takes no dictation."
    }
}
