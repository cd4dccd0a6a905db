import QtQuick
import QtQuick.Layouts
import Brillhaven

RowLayout {
    spacing: 6

    // The only part that shrinks on a crowded bar, since the timer's strip says the same.
    IslandText {
        Layout.fillWidth: true
        visible: text !== ""
        text: StatusStripsModel.timerCountdown
        size: 9
        weight: Font.Bold
        monospaced: true
        color: IslandPalette.blue
    }

    TextButton {
        readonly property bool isOn: App.companion.showFloatingVessa

        objectName: "hudChip"
        text: "HUD"
        help: (isOn ? "HUD on — tap to hide Floating " : "HUD off — tap to show Floating ") + App.companion.companionName
        size: 9
        monospaced: true
        color: isOn ? IslandPalette.green : IslandPalette.secondaryInk
        fill: isOn ? Qt.alpha(IslandPalette.green, 0.14) : IslandPalette.white(0.06)
        hoverLight: 0.07
        radius: 6
        horizontalPadding: 6
        verticalPadding: 2
        Accessible.name: isOn ? "HUD on" : "HUD off"
        onClicked: App.companion.applyShowFloatingVessa(!App.companion.showFloatingVessa)
    }

    TextButton {
        objectName: "update"
        visible: AppUpdateService.isOutdated
        text: "Update ready"
        symbol: "arrow.down.circle.fill"
        help: AppUpdateService.lastCheckDetail
        color: IslandPalette.green
        onClicked: AppUpdateService.openDownload()
    }

    NotchIconButton {
        objectName: "settings"
        systemName: "gearshape"
        help: App.island.showSettings ? "Close settings" : "Settings"
        onClicked: App.island.showSettings ? App.island.closeSettings() : App.island.openSettings()
    }

    NotchIconButton {
        systemName: IslandActivity.talkShowsStop ? "stop.fill" : App.talk.talkSends ? "arrow.up" : "waveform"
        text: IslandActivity.talkLabel
        help: IslandActivity.talkHelp
        onClicked: App.talk.toggleListening()
    }

    NotchIconButton {
        objectName: "collapse"
        systemName: "chevron.up"
        help: "Collapse"
        onClicked: App.island.minimizeIsland()
    }
}
