pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    id: rows

    /// A list of `ConnectorLine`.
    required property var lines

    visible: lines.length > 0

    Repeater {
        model: rows.lines.length

        SettingsColumn {
            id: row

            required property int index
            readonly property var line: rows.lines[index] ?? {title: "", detail: ""}

            spacing: 2

            SettingsText {
                width: parent.width
                text: row.line.title
                weight: Font.DemiBold
            }

            SettingsNote {
                text: row.line.detail
                size: 10
                color: IslandPalette.textMuted
                maximumLineCount: 2
                elide: Text.ElideRight
            }
        }
    }
}
