pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A reply as a small document: lead, headings, paragraphs, lists and tables.
Column {
    id: body

    required property string text

    spacing: 7

    Repeater {
        model: ChatBodyModel { text: body.text }

        Column {
            id: place

            required property chatSection item

            Repeater {
                model: place.item.colCount > 0 ? 0 : 1

                LinkAwareText {
                    width: body.width
                    section: place.item
                }
            }

            Repeater {
                model: place.item.colCount > 0 ? 1 : 0

                ChatTableView {
                    width: body.width
                    table: place.item
                }
            }
        }
    }
}
