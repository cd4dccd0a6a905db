pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// A table, which scrolls sideways if its words need more room than there is. A view for each cell is costly, so cells
/// are made page by page when the page comes into view.
Flickable {
    id: view

    required property ChatBodyModel answer
    required property chatSection table
    /// The stretch of this item that is in view or close to it.
    required property real nearTop
    required property real nearHeight

    readonly property int rowsPerPage: 8
    readonly property var columnWidths: TextFitting.columnWidths(table, width)
    readonly property real radius: 6

    height: pages.height
    contentWidth: Math.max(width, columnWidths.reduce((sum, column) => sum + column, 0))
    contentHeight: height
    interactive: contentWidth > width
    flickableDirection: Flickable.HorizontalFlick
    boundsBehavior: Flickable.StopAtBounds
    clip: interactive
    T.ScrollBar.horizontal: IslandScrollBar {}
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
                // At first all pages are at the column's top, so `y` must be above 0 but for the first.
                readonly property bool isNear: (index === 0 || y > 0) && y + expectedHeight > view.nearTop
                                               && y < view.nearTop + view.nearHeight
                readonly property real expectedHeight: TextFitting.heightOfRows(item, view.columnWidths)
                                                       - (isLast && view.table.rowCount > 1 ? 1 : 0)
                /// Stays true, so that a selection or a chosen link is kept.
                property bool isMade: false

                width: view.contentWidth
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

                            width: view.contentWidth
                            answer: view.answer
                            cells: item
                            position: page.firstRow + index
                            isLast: position === view.table.rowCount - 1
                            columnWidths: view.columnWidths
                            cornerRadius: view.radius
                        }
                    }
                }
            }
        }
    }

    InnerBorder {
        width: view.contentWidth
        height: view.height
        radius: view.radius
        lineColor: IslandPalette.white(0.1)
    }
}
