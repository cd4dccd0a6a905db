import QtQuick
import Brillhaven

SettingsColumn {
    LookPage { id: page }

    SettingsCard {
        title: "Theme"

        SettingsChoiceList { items: page.themes; selectedId: page.theme; onSelected: id => page.selectTheme(id) }
        }

    SettingsCard {
        title: "Identity"

        SettingsLabel { text: "Name" }

        SettingsField {
            objectName: "companionName"
            name: "Name"
            placeholderText: "Ilvane"
            value: App.companion.companionName
            onEdited: text => App.companion.applyCompanionName(text)
        }

        SettingsNote { text: "Shown on the HUD, chat, and activity." }
    }

    SettingsCard {
        title: "Avatar"

        SettingsChoiceList { items: page.styles; selectedId: page.style; onSelected: id => page.selectStyle(id) }

        SettingsLoader {
            active: page.style === "mascot"

            MascotEditorView {}
        }

        SettingsColumn {
            visible: page.style === "video"
            spacing: 8

            SettingsNote { text: page.videoNote }

            SettingsField {
                name: "Video folder"
                placeholderText: "~/path/to/videos"
                monospaced: true
                value: page.videoFolder
                onEdited: text => page.setVideoFolder(text)
            }
        }

        SettingsColumn {
            visible: page.style === "vrm"
            spacing: 8

            VRMModelPicker {}
            SettingsNote { text: "Import your own .vrm with Import VRM… or drop one on the row." }
        }
    }

    SettingsCard {
        title: "Voice glow"

        SettingsNote {
            text: "When the face is hidden: a soft pulse border follows mic and speech levels. You = cool blue; companion = warm."
        }

        SettingsChoiceList { items: page.glows; selectedId: page.glow; onSelected: id => page.selectGlow(id) }
    }

    SettingsCard {
        visible: page.style === "vrm"
        title: "Island framing"

        SettingsNote { text: "Zoom / pan / turn for the island's portrait. HUD framing is saved separately below." }

        Row {
            width: parent.width
            spacing: 12

            CompanionFramingPreview { id: preview }

            AvatarFramingControls {
                width: parent.width - preview.width - 12
                isHud: false
            }
        }
    }

    SettingsCard {
        title: "Companion"

        SettingsSwitch {
            text: "Show companion face"
            isOn: App.companion.showCompanionPortrait
            onSwitched: isOn => page.setShowsFace(isOn)
        }

        SettingsSwitch {
            text: "Show HUD"
            isOn: App.companion.showFloatingVessa
            onSwitched: isOn => App.companion.applyShowFloatingVessa(isOn)
        }
    }
}
