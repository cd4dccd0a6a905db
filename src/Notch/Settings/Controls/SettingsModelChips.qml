pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The names of models in a grid. A press on the chosen one is reported too.
SettingsColumn {
    id: chips

    required property string title
    required property var models
    required property string selected
    property real minimumCellWidth: 88

    /// A copy, since each access to a list of a C++ object calls its getter again.
    readonly property list<string> names: models

    signal picked(string model)

    spacing: 4

    SettingsNote {
        text: chips.title
        size: 8
        weight: Font.Medium
    }

    Grid {
        id: grid

        columns: Math.max(1, Math.floor((chips.width + spacing) / (chips.minimumCellWidth + spacing)))
        spacing: 4

        Repeater {
            model: chips.names.length

            SettingsButton {
                id: chip

                required property int index
                readonly property bool isSelected: text === chips.selected

                objectName: "chip-" + text
                width: Math.floor((chips.width + grid.spacing) / grid.columns - grid.spacing)
                height: 26
                text: chips.names[index] ?? ""
                help: name.truncated || name.fontInfo.pixelSize < name.font.pixelSize ? text : ""
                radius: 6
                fill: isSelected ? Qt.alpha(IslandPalette.accentLive, 0.28) : IslandPalette.white(0.04)
                spokenRole: Accessible.RadioButton
                spokenChecked: isSelected
                onClicked: chips.picked(text)

                SettingsText {
                    id: name

                    anchors.fill: parent
                    anchors.leftMargin: 7
                    anchors.rightMargin: 7
                    text: chip.text
                    size: 9
                    weight: chip.isSelected ? Font.Bold : Font.Medium
                    monospaced: true
                    color: chip.isSelected ? IslandPalette.textPrimary : IslandPalette.textMuted
                    fontSizeMode: Text.HorizontalFit
                    minimumPixelSize: Math.ceil(0.7 * size)
                    elide: Text.ElideMiddle
                    horizontalAlignment: Text.AlignHCenter
                    verticalAlignment: Text.AlignVCenter
                    Accessible.ignored: true
                }
            }
        }
    }
}
