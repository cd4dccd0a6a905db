pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Zooms, pans and turns the 3D face of the island, or that of the HUD.
SettingsColumn {
    id: controls

    required property bool isHud

    readonly property CompanionState companion: App.companion

    component FramingSlider: SettingsSlider {
        /// A value of `CompanionState::Framing`, as a number: the names would make QML warn of settings that share
        /// them.
        required property int quantity

        from: -to
        onMoved: value => controls.companion.applyFraming(controls.isHud ? 1 : 0, quantity, value)
    }

    spacing: 6

    FramingSlider {
        title: "Zoom"
        quantity: 0
        from: 0.65
        to: 1.9
        value: controls.isHud ? controls.companion.hudAvatarZoom : controls.companion.avatarZoom
    }

    FramingSlider {
        title: "Pan X"
        quantity: 1
        to: 0.55
        value: controls.isHud ? controls.companion.hudAvatarOffsetX : controls.companion.avatarOffsetX
    }

    FramingSlider {
        title: "Pan Y"
        quantity: 2
        to: 0.55
        value: controls.isHud ? controls.companion.hudAvatarOffsetY : controls.companion.avatarOffsetY
    }

    FramingSlider {
        title: "Yaw (turn)"
        quantity: 3
        to: 1.2
        value: controls.isHud ? controls.companion.hudAvatarYaw : controls.companion.avatarYaw
    }

    FramingSlider {
        title: "Pitch (tilt)"
        quantity: 4
        to: 0.9
        value: controls.isHud ? controls.companion.hudAvatarPitch : controls.companion.avatarPitch
    }

    FramingSlider {
        title: "Roll"
        quantity: 5
        to: 0.9
        value: controls.isHud ? controls.companion.hudAvatarRoll : controls.companion.avatarRoll
    }

    SettingsTextButton {
        text: controls.isHud ? "Reset HUD headshot" : "Reset island headshot"
        weight: Font.Medium
        color: IslandPalette.textMuted
        onClicked: controls.isHud ? controls.companion.resetHudAvatarFraming() : controls.companion.resetAvatarFraming()
    }
}
