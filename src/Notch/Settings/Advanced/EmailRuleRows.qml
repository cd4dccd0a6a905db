pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

SettingsColumn {
    id: list

    required property var rules

    signal toggled(string id)
    signal deleted(string id)

    visible: rules.length > 0
    spacing: 4

    Repeater {
        model: list.rules.length

        RowLayout {
            id: row

            required property int index
            readonly property var rule: list.rules[index] ?? { id: "", name: "", detail: "", isEnabled: false }

            width: list.width
            spacing: 6

            SettingsTextButton {
                symbol: row.rule.isEnabled ? "checkmark.circle.fill" : "circle"
                symbolSize: 13
                color: row.rule.isEnabled ? IslandPalette.green : IslandPalette.textFaint
                Accessible.name: (row.rule.isEnabled ? "Disable " : "Enable ") + row.rule.name
                onClicked: list.toggled(row.rule.id)
            }
            ColumnLayout {
                spacing: 1

                SettingsText {
                    Layout.fillWidth: true
                    text: row.rule.name
                    size: 10
                    weight: Font.DemiBold
                    maximumLineCount: 1
                }
                SettingsText {
                    Layout.fillWidth: true
                    text: row.rule.detail
                    size: 9
                    color: IslandPalette.textFaint
                    maximumLineCount: 1
                }
            }
            SettingsTextButton {
                symbol: "trash"
                symbolSize: 12
                color: IslandPalette.red
                Accessible.name: "Delete " + row.rule.name
                onClicked: list.deleted(row.rule.id)
            }
        }
    }
}
