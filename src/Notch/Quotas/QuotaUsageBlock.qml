pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A meter with a reading: a row for each window, and the billing facts.
Item {
    id: block

    required property quotaLine line
    required property bool showWindows

    height: rows.height
    clip: true

    Behavior on height {
        enabled: block.visible

        Motion { time: 250; easing.type: Easing.InOutQuad }
    }

    // The help of the whole meter, left of the bars, which have their own.
    Item {
        width: block.width - 67
        height: block.height

        HelpTip { text: block.line.help }
    }

    Column {
        id: rows

        Repeater {
            model: block.line.rows

            QuotaWindowRow {
                required property quotaRow modelData
                required property int index

                width: block.width
                window: modelData
                provider: index === 0 ? block.line.name : ""
                showsPercent: block.showWindows
            }
        }

        QuotaText {
            width: block.width
            visible: text !== ""
            text: block.line.caption
            size: 8
            color: IslandPalette.faintInk

            HelpTip { text: block.line.captionHelp }
        }
    }
}
