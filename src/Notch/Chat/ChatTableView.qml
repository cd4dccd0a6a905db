pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A table whose columns share its width equally.
Item {
    id: view

    required property chatSection table
    readonly property real columnWidth: Math.floor(width / Math.max(1, table.colCount))
    readonly property real radius: 6

    implicitHeight: rows.height
    Accessible.role: Accessible.Table

    Column {
        id: rows

        Repeater {
            model: ChatTableModel {
                id: rowModel

                table: view.table
            }

            Item {
                id: row

                required property chatSection item
                required property int index
                readonly property bool isHeader: index === 0
                readonly property bool isLast: index === rowModel.count - 1

                width: view.width
                height: cells.height + (rule.visible ? 1 : 0)
                clip: isHeader || isLast

                // Round only at the table's own corners: the others lie outside the clip.
                Rectangle {
                    anchors.fill: parent
                    anchors.topMargin: row.isLast && !row.isHeader ? -radius : 0
                    anchors.bottomMargin: row.isHeader && !row.isLast ? -radius : 0
                    visible: row.index % 2 === 0
                    radius: row.clip ? view.radius : 0
                    color: IslandPalette.white(row.isHeader ? 0.08 : 0.03)
                }

                Row {
                    id: cells

                    Repeater {
                        model: row.item.lineCount

                        LinkAwareText {
                            required property int index

                            width: view.columnWidth
                            section: row.item.cell(index)
                            size: 10 / Typography.scale
                            monospaced: true
                            padding: 5
                            topPadding: row.isHeader ? 4 : 3
                            bottomPadding: topPadding - lineSpacing
                        }
                    }
                }

                Rectangle {
                    id: rule

                    y: cells.height
                    width: row.width
                    height: 1
                    visible: !row.isLast
                    color: row.isHeader ? IslandPalette.faded(IslandPalette.hairline, 0.8) : IslandPalette.white(0.06)
                }
            }
        }
    }

    InnerBorder {
        radius: view.radius
        lineColor: IslandPalette.white(0.1)
    }
}
