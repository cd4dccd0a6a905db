import QtQuick
import Brillhaven

SettingsCard {
    title: "Behavior"

    TypeBehaviorPage { id: page }

    SettingsSwitch {
        text: "Show a preview under the island while typing"
        isOn: page.showLiveOverlay
        onSwitched: isOn => page.setShowLiveOverlay(isOn)
    }

    SettingsSwitch {
        objectName: "playSounds"
        text: "Play start/stop sounds"
        isOn: page.playSounds
        onSwitched: isOn => page.setPlaySounds(isOn)
    }

    SettingsSwitch {
        text: "Voice Isolation (TV / room noise)"
        detail: "System noise suppression."
        isOn: page.voiceIsolation
        onSwitched: isOn => page.setVoiceIsolation(isOn)
    }

    SettingsBorderedButton {
        objectName: "micMode"
        text: "Sound Settings…"
        onClicked: page.showMicrophoneModes()
    }
}
