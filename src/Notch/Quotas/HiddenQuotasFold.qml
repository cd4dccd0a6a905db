pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The meters that the user has hidden, each a button that brings it back.
Column {
    id: fold

    required property KeyedListModel hidden
    required property bool isOpen

    signal toggled
    signal show(int provider)

    spacing: 2

    PlainButton {
        objectName: "hiddenFold"
        width: fold.width
        height: 12
        help: fold.isOpen ? "Collapse hidden usage" : "Show hidden usage"
        Accessible.name: fold.isOpen ? "Collapse hidden usage" : "Expand hidden usage"
        onClicked: fold.toggled()

        Row {
            spacing: 4

            Symbol {
                width: 10
                height: 12
                name: fold.isOpen ? "chevron.down" : "chevron.right"
                size: 7
                color: IslandPalette.faintInk
            }

            QuotaText {
                height: 12
                text: "Hidden"
                size: 8
                monospaced: false
                color: IslandPalette.faintInk
            }

            QuotaText {
                height: 12
                text: "(" + fold.hidden.count + ")"
                size: 8
                weight: Font.DemiBold
                color: IslandPalette.faintInk
            }
        }
    }

    Repeater {
        model: fold.hidden

        PlainButton {
            id: entry

            required property quotaLine item

            objectName: "show-" + item.id
            width: fold.width
            height: 12
            visible: fold.isOpen
            help: "Show " + item.name + " usage again"
            onClicked: fold.show(item.provider)

            QuotaText {
                height: entry.height
                text: entry.item.name
                size: 8
                weight: Font.DemiBold
                color: IslandPalette.blue
            }

            QuotaText {
                anchors.right: parent.right
                height: entry.height
                text: "Show"
                size: 8
                monospaced: false
                color: IslandPalette.faintInk
            }
        }
    }
}
