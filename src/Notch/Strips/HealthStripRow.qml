pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: row

    required property healthStripItem item

    readonly property bool isDanger: item.severity === HealthStripItem.Severity.Danger // qmllint disable unqualified
    readonly property bool isWarning: item.severity === HealthStripItem.Severity.Warn // qmllint disable unqualified

    signal actionChosen(int action)

    implicitHeight: 42
    radius: 9
    fill: IslandPalette.white(0.05)
    horizontalPadding: 10
    verticalPadding: 5

    // A menu to copy the text, as Qt can't select text that it has cut in the middle.
    ContextMenuArea {
        menu: ContextMenu {
            ContextMenuItem {
                text: "Copy"
                onTriggered: StatusStripsModel.copy(row.item.detail)
            }
        }
    }

    contentItem: RowLayout {
        spacing: 8
        Accessible.role: Accessible.Grouping
        Accessible.name: row.item.title + ". " + row.item.detail

        Symbol {
            name: row.isDanger ? "exclamationmark.triangle.fill"
                               : row.isWarning ? "exclamationmark.circle.fill" : "info.circle.fill"
            color: row.isDanger ? IslandPalette.red : row.isWarning ? IslandPalette.amber : IslandPalette.blue
        }

        StripWords {
            title: row.item.title
            detail: row.item.detail
            titleSize: 10
            titleWeight: Font.DemiBold
            spacing: 1
        }

        TextButton {
            Layout.leftMargin: 4
            visible: text !== ""
            text: row.item.actionLabel ?? ""
            help: row.item.title
            size: 9
            weight: Font.Bold
            onClicked: row.actionChosen(row.item.action)
        }
    }
}
