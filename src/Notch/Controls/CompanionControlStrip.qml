import QtQuick
import Brillhaven

/// One click each for spoken replies, the companion's face and its floating head.
Item {
    id: strip

    property real textScale: Typography.scale
    readonly property real iconFrame: Math.round(16 * textScale)

    component GlassButton: NotchIconButton {
        required property bool isOn

        size: 9
        fill: "transparent"
        color: IslandPalette.white(isOn ? 0.92 : 0.42)
    }

    implicitWidth: buttons.implicitWidth + 4
    implicitHeight: iconFrame + 2
    Accessible.role: Accessible.Grouping
    Accessible.name: "Companion controls"

    GlassCapsule {
        anchors.fill: parent
        anchors.margins: -shadowRoom
    }

    Row {
        id: buttons

        anchors.centerIn: parent
        spacing: 2

        GlassButton {
            objectName: "spokenRepliesToggle"
            textScale: strip.textScale
            diameter: strip.iconFrame
            isOn: App.presentation.spokenRepliesEnabled
            systemName: isOn ? "speaker.wave.2.fill" : "speaker.slash.fill"
            help: isOn ? "Spoken replies on — tap to mute voice" : "Spoken replies off — tap to unmute"
            onClicked: App.presentation.toggleSpokenReplies()
        }

        GlassButton {
            objectName: "portraitToggle"
            textScale: strip.textScale
            diameter: strip.iconFrame
            isOn: App.companion.showCompanionPortrait
            systemName: isOn ? "person.fill" : "person.slash"
            help: isOn ? "Face visible — tap to hide" : "Face hidden — tap to show"
            onClicked: App.companion.toggleCompanionPortrait()
        }

        TextButton {
            readonly property bool isOn: App.companion.showFloatingVessa

            objectName: "hudToggle"
            height: strip.iconFrame
            text: "HUD"
            help: (isOn ? "HUD on — tap to hide Floating " : "HUD off — tap to show Floating ") + App.companion.companionName
            size: 9
            textScale: strip.textScale
            monospaced: true
            color: IslandPalette.white(isOn ? 0.92 : 0.42)
            horizontalPadding: 3
            Accessible.name: isOn ? "HUD on" : "HUD off"
            onClicked: App.companion.applyShowFloatingVessa(!isOn)
        }
    }
}
