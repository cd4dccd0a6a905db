import QtQuick
import Brillhaven

SettingsCard {
    title: "Behavior"

    TypeBehaviorPage { id: page }

    SettingsSwitch {
        text: "Show under-notch preview while typing"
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
        text: "Smart punctuation"
        isOn: page.smartPunctuation
        onSwitched: isOn => page.setSmartPunctuation(isOn)
    }

    SettingsSwitch {
        text: "Voice Isolation (TV / room noise)"
        detail: "System noise suppression. Adds startup time on each press."
        isOn: page.voiceIsolation
        onSwitched: isOn => page.setVoiceIsolation(isOn)
    }

    Item {
        width: parent.width
        height: modes.height

        SettingsText {
            anchors.verticalCenter: parent.verticalCenter
            width: modes.x - 8
            text: page.microphoneModeLabel
            size: 10
            color: IslandPalette.textFaint
        }

        SettingsBorderedButton {
            id: modes

            objectName: "micMode"
            anchors.right: parent.right
            text: "Sound Settings…"
            onClicked: page.showMicrophoneModes()
        }
    }
}
