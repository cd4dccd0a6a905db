import QtQuick
import QtQuick.Layouts
import Brillhaven

RowLayout {
    id: header

    signal collapseWanted

    spacing: 6

    IslandText {
        Layout.maximumWidth: 130
        text: App.companion.companionName
        size: 12
        textScale: 1
        weight: Font.DemiBold
    }

    IslandText {
        Layout.fillWidth: true
        Layout.rightMargin: 4
        text: HudModel.brainLabel
        size: 9
        textScale: 1
        weight: Font.Medium
        color: IslandPalette.faintInk

        HelpTip { text: HudModel.brainHelp }
    }

    CompanionControlStrip { textScale: 1 }

    NotchIconButton {
        objectName: "collapseBubble"
        systemName: "chevron.down"
        help: "Collapse"
        textScale: 1
        color: IslandPalette.secondaryInk
        fill: IslandPalette.white(0.06)
        onClicked: header.collapseWanted()
    }
}
