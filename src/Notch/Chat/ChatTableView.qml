pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A table whose columns share its width equally. A view for each cell is dear: they are made page by page, as the table
/// is scrolled to.
Item {
    id: view

    required property chatSection table
    /// The stretch that is in view or close to it, in this item's coordinates.
    required property real nearTop
    required property real nearHeight

    readonly property int rowsPerPage: 8
    readonly property real columnWidth: Math.floor(width / Math.max(1, table.colCount))
    readonly property real radius: 6

    implicitHeight: pages.height
    Accessible.role: Accessible.Table

    Column {
        id: pages

        Repeater {
            model: ChatTableModel {
                table: view.table
                rowsEach: view.rowsPerPage
            }

            Item {
                id: page

                required property chatSection item
                required property int index
                readonly property int firstRow: index * view.rowsPerPage
                readonly property bool isLast: firstRow + view.rowsPerPage >= view.table.rowCount
                // Until the column has placed them, all pages are at its top.
                readonly property bool isNear: (index === 0 || y > 0) && y + expectedHeight > view.nearTop
                                               && y < view.nearTop + view.nearHeight
                readonly property real expectedHeight: TextFitting.heightOfRows(item, view.columnWidth - 10)
                                                       - (isLast && view.table.rowCount > 1 ? 1 : 0)
                /// For good, so that a selection or a chosen link stays.
                property bool isMade: false

                width: view.width
                height: rows.height || expectedHeight
                onIsNearChanged: if (isNear) isMade = true

                Column {
                    id: rows

                    Repeater {
                        model: ChatTableModel {
                            table: page.item
                            rowsEach: page.isMade ? 1 : 0
                        }

                        ChatTableRow {
                            required property chatSection item
                            required property int index

                            width: view.width
                            cells: item
                            position: page.firstRow + index
                            isLast: position === view.table.rowCount - 1
                            columnWidth: view.columnWidth
                            cornerRadius: view.radius
                        }
                    }
                }
            }
        }
    }

    InnerBorder {
        radius: view.radius
        lineColor: IslandPalette.white(0.1)
    }
}
