import QtQuick
import Brillhaven

/// A voice to listen to and to choose.
Rectangle {
    id: chip

    required property string voice
    required property bool selected
    required property bool playing

    signal previewed
    signal chosen

    width: parent?.width ?? 0
    height: 26
    radius: 6
    color: selected ? Qt.alpha(IslandPalette.accentLive, 0.22) : IslandPalette.white(0.04)

    SettingsButton {
        x: 6
        y: 4
        width: 18
        height: 18
        text: (chip.playing ? "Stop preview of " : "Preview ") + chip.voice
        radius: 9
        fill: IslandPalette.white(0.08)
        onClicked: chip.previewed()

        contentItem: Symbol {
            name: chip.playing ? "stop.fill" : "play.fill"
            size: 9
            color: chip.playing ? IslandPalette.accentDanger : IslandPalette.accentInfo
        }
    }

    SettingsButton {
        x: 28
        y: 4
        width: parent.width - x - 6
        height: 18
        text: chip.voice
        hoverLight: 0
        spokenRole: Accessible.RadioButton
        spokenChecked: chip.selected
        onClicked: chip.chosen()

        contentItem: SettingsText {
            text: chip.voice.toLowerCase().replace(/(^|\s)\S/g, start => start.toUpperCase())
            size: 10
            weight: chip.selected ? Font.Bold : Font.Medium
            color: chip.selected ? IslandPalette.textPrimary : IslandPalette.textMuted
            verticalAlignment: Text.AlignVCenter
            Accessible.ignored: true
        }
    }
}
