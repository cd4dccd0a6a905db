import QtQuick
import Brillhaven

/// A hotkey, and what it does.
Row {
    id: row

    required property string key
    required property string title
    required property string detail

    width: parent?.width ?? 0
    spacing: 10

    SettingsText {
        id: label

        width: 100
        text: row.key
        size: 12
        weight: Font.Bold
        color: IslandPalette.accentInfo
    }

    SettingsCaption {
        width: row.width - label.width - row.spacing
        title: row.title
        titleSize: 11
        detail: row.detail
    }
}
