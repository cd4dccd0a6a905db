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

    SettingsChoiceList {
        items: page.enhanceModes
        selectedId: page.enhanceMode
        enabled: page.cleanupEnabled
        opacity: enabled ? 1 : 0.9 // its rows fade by half themselves, which makes 0.45
        onSelected: id => page.selectEnhanceMode(id)
    }

    SettingsSwitch {
        objectName: "stripLightFillers"
        text: "Strip fillers (um / uh / you know…)"
        detail: "Hesitations and empty hedges. Off in Terminal."
        isOn: page.stripLightFillers
        enabled: page.cleanupEnabled
        onSwitched: isOn => page.setStripLightFillers(isOn)
    }

    SettingsSwitch {
        objectName: "showCleanupFeedback"
        text: "Show cleanup summary"
        detail: "Status line: “Removed 2 fillers · fixed stutter”."
        isOn: page.showCleanupFeedback
        onSwitched: isOn => page.setShowCleanupFeedback(isOn)
    }
}
