import QtQuick
import QtQuick.Layouts
import Brillhaven

RowLayout {
    spacing: 4

    FooterResourcePills {
        objectName: "resourcePills"
        Layout.rightMargin: 6
        visible: !IslandLayout.isComposerOpen
                 && App.presentation.resourceMonitorStyle !== BrillhavenSettings.ResourceMonitorStyle.Off
        showsMeters: App.presentation.resourceMonitorStyle === BrillhavenSettings.ResourceMonitorStyle.Meters
    }

    // The status line belongs on the portrait. While nothing can draw one, it stands here.
    StatusText {
        id: status

        objectName: "statusLine"
        Layout.fillWidth: true
        visible: !IslandLayout.isComposerOpen
        message: App.companion.hasViews ? "" : App.activity.statusMessage
        color: IslandPalette.secondaryInk
        maximumLineCount: 1

        HelpTip { text: status.truncated ? status.text : "" }
    }

    OrchestratorChatDock {
        Layout.fillWidth: isOpen
        visible: !App.island.showSettings
    }

    CompanionControlStrip {
        iconPointSize: 7
        iconFrame: 13
        showsHudToggle: true
    }

    NotchIconButton {
        objectName: "heightCaret"
        emphasized: App.island.islandFullHeight
        systemName: emphasized ? "chevron.down" : "chevron.up"
        help: emphasized ? "Restore normal height" : "Expand to full height"
        size: 8
        diameter: 16
        onClicked: App.island.setIslandFullHeight(!App.island.islandFullHeight, IslandState.Pin.Yes)
    }

    CapsuleButton {
        readonly property bool stops: IslandActivity.talkShowsStop

        objectName: "talkPill"
        text: stops ? "Stop" : "Talk"
        help: IslandActivity.talkHelp
        size: 8
        color: stops ? "white" : IslandPalette.green
        fill: stops ? IslandPalette.red : Qt.alpha(IslandPalette.green, 0.22)
        borderColor: Qt.alpha(stops ? IslandPalette.red : IslandPalette.green, 0.35)
        borderWidth: 0.5
        horizontalPadding: 8
        verticalPadding: 2
        onClicked: App.talk.toggleListening()
    }
}
