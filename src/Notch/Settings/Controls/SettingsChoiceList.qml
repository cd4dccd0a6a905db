pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Rows of which one is chosen. A press on the chosen one is reported too.
Item {
    id: list

    /// A list of `SettingsChoice`.
    required property var items
    required property string selectedId
    /// Whether it draws a card around itself.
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
            // the number only: with the list itself, each change would make new rows, and lose the focus
            model: list.items.length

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
