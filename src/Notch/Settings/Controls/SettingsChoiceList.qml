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

            SettingsChoiceRow {
                required property int index

                width: rows.width
                choice: list.items[index] ?? {id: "", title: ""}
                isSelected: choice.id === list.selectedId
                hasLine: index > 0 && !isSelected && list.items[index - 1]?.id !== list.selectedId
                onClicked: list.selected(choice.id)
            }
        }
    }
}
