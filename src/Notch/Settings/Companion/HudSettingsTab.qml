import QtQuick
import Brillhaven

SettingsColumn {
    id: tab

    readonly property bool isShown: App.companion.showFloatingVessa
    readonly property bool picksBrain: isShown && !page.usesSharedBrain
    readonly property var providers: page.providers
    readonly property bool picksModel: picksBrain && providers.some(each => each.id === page.provider)

    HudPage { id: page }

    SettingsCard {
        title: "Floating " + App.companion.companionName

        SettingsNote { text: "Desktop companion and whisper chat for the window underneath." }

        SettingsSwitch {
            objectName: "showFloatingHead"
            text: "Show floating head"
            isOn: tab.isShown
            onSwitched: isOn => App.companion.applyShowFloatingVessa(isOn)
        }
    }

    SettingsCard {
        title: "HUD size"

        SettingsSlider {
            title: "Diameter"
            from: 40
            to: 128
            value: App.companion.hudHeadDiameter
            display: page.diameterLabel
            onMoved: value => App.companion.applyHudHeadDiameter(value)
        }

        SettingsTextButton {
            text: "Reset size (56pt)"
            onClicked: App.companion.applyHudHeadDiameter(56)
        }
    }

    SettingsCard {
        visible: App.companion.avatarStyle === BrillhavenSettings.AvatarStyle.Vrm
        title: "HUD framing"

        SettingsNote { text: "Zoom / pan / turn for the desktop HUD only. Island portrait framing is saved separately." }

        AvatarFramingControls { isHud: true }
    }

    SettingsCard {
        title: "Talk hotkeys"

        HotkeysSettingsBlock {}

        SettingsNote { text: page.hotkeyNote }
    }

    SettingsCard {
        title: "Brain"

        SettingsStatusRow {
            dotColor: IslandActivity.brainAccent
            text: page.brainLabel
        }

        SettingsNote {
            visible: !page.usesSharedBrain
            text: "Auth follows the provider you pick (Grok OAuth, ChatGPT, API key, or local)."
        }

        SettingsSwitch {
            objectName: "sameBrain"
            enabled: tab.isShown
            text: "Same brain as Brillhaven"
            isOn: page.usesSharedBrain
            onSwitched: isOn => page.setUsesSharedBrain(isOn)
        }

        SettingsChoiceList {
            visible: tab.picksBrain
            items: page.providers
            selectedId: page.provider
            onSelected: id => page.selectProvider(id)
        }

        SettingsModelChips {
            visible: tab.picksModel
            title: "HUD model"
            models: page.models
            selected: page.model
            onPicked: model => page.pickModel(model)
        }

        SettingsLabel { text: tab.picksModel ? "Custom model id" : "" }

        SettingsField {
            objectName: "hudModelField"
            visible: tab.picksModel
            name: "HUD model id"
            monospaced: true
            value: page.model
            keepsTypedText: true
            onEdited: text => page.pickModel(text.trim())
        }
    }

    SettingsCard {
        title: "Behavior"
        enabled: tab.isShown

        SettingsSwitch {
            text: "Enable gravity and bouncing"
            detail: "Off = direct edge slide."
            isOn: page.bounces
            onSwitched: isOn => page.setBounces(isOn)
        }

        SettingsSwitch {
            text: "Expand on hover"
            detail: "Dwell of ~0.3s."
            isOn: page.expandsOnHover
            onSwitched: isOn => page.setExpandsOnHover(isOn)
        }

        SettingsSwitch {
            text: "Click-through when idle"
            detail: "Collapsed head won’t block apps under the agent. Move near the agent, then flick or two-finger swipe to throw."
            isOn: page.letsClicksThrough
            onSwitched: isOn => page.setLetsClicksThrough(isOn)
        }
    }

    SettingsCard {
        title: "Context"

        SettingsNote {
            text: "Under a browser: window title + Accessibility page text. Under a terminal: linked island session history when matched."
        }

        SettingsNote { text: "“Open in island” keeps the island open until you hover it then leave, or click away." }
    }
}
