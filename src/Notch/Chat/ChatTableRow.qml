pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The cells of one row, and the rule under them.
Item {
    id: row

    required property ChatBodyModel answer
    required property chatSection cells
    /// The row's number in the table; 0 is the header.
    required property int position
    required property bool isLast
    required property var columnWidths
    required property real cornerRadius
    readonly property bool isHeader: position === 0
    readonly property bool hasRule: isHeader || !isLast

    height: texts.height + (hasRule ? 1 : 0)
    clip: isHeader || isLast

    // The margins move corners out of the clip that aren't the table's own.
    Rectangle {
        anchors.fill: parent
        anchors.topMargin: row.isLast && !row.isHeader ? -radius : 0
        anchors.bottomMargin: row.isHeader && !row.isLast ? -radius : 0
        visible: row.position % 2 === 0
        radius: row.clip ? row.cornerRadius : 0
        color: IslandPalette.white(row.isHeader ? 0.08 : 0.03)
    }

    Row {
        id: texts

        Repeater {
            model: row.cells.cellCount

            LinkAwareText {
                required property int index

                width: row.columnWidths[index] ?? 0
                answer: row.answer
                section: row.cells.cell(index)
                size: 10 / Typography.scale
                monospaced: true
                padding: 5
                topPadding: row.isHeader ? 4 : 3
                bottomPadding: topPadding - lineSpacing
            }
        }
    }

    Rectangle {
        y: texts.height
        width: row.width
        height: 1
        visible: row.hasRule
        color: row.isHeader ? IslandPalette.faded(IslandPalette.hairline, 0.8) : IslandPalette.white(0.06)
    }
}
