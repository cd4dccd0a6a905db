pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Shows the chosen one of many rows, and opens a menu of all. It needs an `Accessible.name`.
SettingsButton {
    id: picker

    /// A list of `SettingsChoice`.
    required property var items
    required property string selectedId
    /// Headings, each by the id of the row below it.
    property var sections: ({})
    property string placeholder: ""

    signal selected(string id)

    width: parent?.width ?? 0
    height: 28
    text: {
        for (let index = 0; index < items.length; ++index) {
            if (items[index].id === selectedId)
                return items[index].title
        }
        return placeholder
    }
    radius: 8
    fill: IslandPalette.white(0.08)
    Accessible.description: text
    onClicked: menu.visible ? menu.close() : menu.open()

    SettingsText {
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        width: chevron.x - 16
        text: picker.text
        weight: Font.Medium
        Accessible.ignored: true
    }

    Symbol {
        id: chevron

        x: parent.width - width - 8
        anchors.verticalCenter: parent.verticalCenter
        name: "chevron.down"
    }

    ContextMenu {
        id: menu

        y: picker.height + 4
        width: picker.width
        closePolicy: ContextMenu.CloseOnEscape | ContextMenu.CloseOnPressOutsideParent

        Repeater {
            model: picker.items.length

            ContextMenuItem {
                id: entry

                required property int index
                readonly property var choice: picker.items[index] ?? {id: "", title: ""}

                objectName: "entry-" + choice.id
                text: choice.title
                topInset: heading.text ? 20 : 0
                topPadding: topInset + 5
                rightPadding: 28
                Accessible.description: choice.id === picker.selectedId ? "selected" : ""
                onTriggered: picker.selected(choice.id)

                SettingsLabel {
                    id: heading

                    x: 10
                    y: 5
                    text: picker.sections[entry.choice.id] ?? ""
                }

                Symbol {
                    x: parent.width - width - 8
                    anchors.verticalCenter: parent.verticalCenter
                    anchors.verticalCenterOffset: entry.topInset / 2
                    visible: entry.choice.id === picker.selectedId
                    name: "checkmark"
                    color: IslandPalette.accentInfo
                }
            }
        }
    }
}
