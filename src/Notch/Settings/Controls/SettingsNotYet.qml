import QtQuick
import Brillhaven

/// Stands in the place of a page that this version lacks, and says so.
SettingsGroupedCard {
    id: note

    required property string title
    property string detail

    Row {
        width: parent.width
        spacing: 10

        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            name: "hourglass"
            size: 12
            textScale: 1
            color: IslandPalette.textMuted
        }

        SettingsCaption {
            width: parent.width - x
            title: note.title
            titleSize: 11
            detail: note.detail
        }
    }
}
