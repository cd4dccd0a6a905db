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

    // The status line stands on the portrait if there is one, else here. The settings have no portrait, and also answer
    // in it.
    StatusText {
        id: status

        readonly property bool hasPortrait: App.companion.hasViews && App.companion.showCompanionPortrait
                                            && !App.island.showSettings

        objectName: "statusLine"
        Layout.fillWidth: true
        visible: !IslandLayout.isComposerOpen
        message: hasPortrait ? "" : App.activity.statusMessage
        color: IslandPalette.secondaryInk
        maximumLineCount: 1

        HelpTip { text: status.truncated ? status.text : "" }
    }

    OrchestratorChatDock {
        Layout.fillWidth: isOpen
        visible: !App.island.showSettings
    }

    CompanionControlStrip {}

    NotchIconButton {
        objectName: "heightCaret"
        emphasized: App.island.islandFullHeight
        systemName: emphasized ? "chevron.down" : "chevron.up"
        help: emphasized ? "Restore normal height" : "Expand to full height"
        size: 8
        diameter: Math.round(16 * Typography.scale)
        onClicked: App.island.setIslandFullHeight(!App.island.islandFullHeight)
    }

    CapsuleButton {
        readonly property bool stops: IslandActivity.talkShowsStop
        readonly property bool isOn: stops || App.talk.talkSends

        objectName: "talkPill"
        text: IslandActivity.talkLabel
        help: IslandActivity.talkHelp
        color: isOn ? IslandPalette.deepInk : IslandPalette.green
        fill: stops ? IslandPalette.red : isOn ? IslandPalette.green : Qt.alpha(IslandPalette.green, 0.22)
        borderColor: Qt.alpha(stops ? IslandPalette.red : IslandPalette.green, 0.35)
        borderWidth: 0.5
        horizontalPadding: 8
        verticalPadding: 2
        onClicked: App.talk.toggleListening()
    }
}
