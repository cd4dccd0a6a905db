pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Connectors or their tools. A row is kept when its line changes, and so keeps the focus.
SettingsColumn {
    id: rows

    /// A list of `ConnectorLine`.
    required property var lines

    signal switched(string id, bool isOn)

    visible: lines.length > 0

    Repeater {
        model: rows.lines.length

        Item {
            id: row

            required property int index
            property connectorLine line

            width: rows.width
            height: words.height

            Binding on line {
                when: row.index < rows.lines.length
                value: rows.lines[row.index]
                restoreMode: Binding.RestoreNone
            }

            Column {
                id: words

                width: parent.width - 56
                spacing: 2

                SettingsNote {
                    text: row.line.title
                    size: 11
                    weight: Font.DemiBold
                    color: IslandPalette.textPrimary
                }
                SettingsNote {
                    text: row.line.detail
                    size: 10
                    color: IslandPalette.textMuted
                }
                SettingsNote {
                    text: row.line.hint
                    maximumLineCount: 2
                    elide: Text.ElideRight
                }
            }

            SessionTag {
                parent: row.line.hasSwitch ? words : row
                x: row.line.hasSwitch ? 0 : row.width - width
                visible: text !== ""
                text: row.line.badge
                compact: true
                color: row.line.asksFirst ? IslandPalette.systemOrange : IslandPalette.systemGreen
            }

            SettingsSwitch {
                objectName: "enable-" + row.line.id
                anchors.right: parent.right
                width: implicitWidth
                visible: row.line.hasSwitch
                isOn: row.line.isOn
                Accessible.name: "Enable " + row.line.title
                onSwitched: isOn => rows.switched(row.line.id, isOn)
            }
        }
    }
}
