pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Rows of which one is chosen. A press on that one is reported too.
Item {
    id: list

    /// Of `SettingsChoice`.
    required property var items
    required property string selectedId
    /// It draws a card of its own.
    property bool standalone: false

    signal selected(string id)

    width: parent?.width ?? 0
    height: rows.height + 2 * rows.y

    SettingsCardShape {
        anchors.fill: parent
        visible: list.standalone
    }

    Column {
        id: rows

        x: list.standalone ? 6 : 0
        y: x
        width: parent.width - 2 * x
        spacing: 1

        Repeater {
            model: list.items.length // not the list: each reading of it would make new rows, and lose the focus

            SettingsButton {
                id: row

                required property int index
                readonly property var choice: list.items[index] ?? {id: "", title: ""}
                readonly property bool isSelected: choice.id === list.selectedId

                objectName: "choice-" + choice.id
                width: rows.width
                height: Math.max(40, caption.height + 18)
                text: choice.title
                radius: 8
                fill: Qt.alpha(IslandPalette.accentInfo, isSelected ? 0.12 : 0)
                Accessible.description: caption.detail
                Accessible.selected: isSelected
                onClicked: list.selected(choice.id)

                Rectangle {
                    x: 34
                    y: -1
                    width: parent.width - x
                    height: 1
                    visible: row.index > 0
                    color: IslandPalette.white(0.05)
                }

                Symbol {
                    x: 8
                    anchors.verticalCenter: parent.verticalCenter
                    name: row.isSelected ? "checkmark.circle.fill" : "circle"
                    size: 13
                    textScale: 1
                    color: row.isSelected ? IslandPalette.accentInfo : IslandPalette.textFaint
                }

                SettingsCaption {
                    id: caption

                    x: 34
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width - x - 8
                    title: row.text
                    detail: row.choice.detail ?? ""
                    isSpoken: false
                }
            }
        }
    }
}
