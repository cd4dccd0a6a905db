import QtQuick
import Brillhaven

SettingsCard {
    title: "Cleanup quality"

    TypeCleanupPage { id: page }

    SettingsSwitch {
        objectName: "cleanupEnabled"
        text: "Premium cleanup"
        detail: "Off pastes raw STT (dictionary still applies). On only strips um/uh."
        isOn: page.cleanupEnabled
        onSwitched: isOn => page.setCleanupEnabled(isOn)
    }

    SettingsSwitch {
        objectName: "stripLightFillers"
        text: "Strip fillers (um / uh)"
        detail: "Hesitations only. Off in Terminal."
        isOn: page.stripLightFillers
        enabled: page.cleanupEnabled
        onSwitched: isOn => page.setStripLightFillers(isOn)
    }
}
