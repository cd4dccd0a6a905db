pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A reply as a small document: lead, headings, paragraphs, lists, code and tables.
Column {
    id: body

    required property var message
    /// The stretch of this item that is in view or close to it.
    required property real nearTop
    required property real nearHeight

    spacing: 7

    Repeater {
        model: ChatBodyModel {
            id: sections

            message: body.message
        }

        Column {
            id: place

            required property chatSection item
            required property int index

            Repeater {
                model: place.item.colCount > 0 ? 0 : 1

                LinkAwareText {
                    width: body.width
                    answer: sections
                    section: place.item
                }
            }

            Repeater {
                model: place.item.colCount > 0 ? 1 : 0

                ChatTableView {
                    width: body.width
                    answer: sections
                    table: place.item
                    // At first all sections are at the column's top, so `y` must be above 0 but for the first.
                    nearTop: place.index === 0 || place.y > 0 ? body.nearTop - place.y : Infinity
                    nearHeight: body.nearHeight
                }
            }
        }
    }
}
