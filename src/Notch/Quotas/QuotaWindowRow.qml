import QtQuick
import Brillhaven

Item {
    id: row

    required property quotaRow window
    /// The provider's name in its first row, else empty.
    required property string provider
    required property bool showsPercent

    height: 12
    Accessible.role: Accessible.ProgressBar
    Accessible.name: window.accessibilityLabel
    Accessible.description: window.percent + " used"

    QuotaText {
        width: 38
        height: row.height
        text: row.provider
        weight: Font.DemiBold
        Accessible.ignored: true
    }

    QuotaText {
        x: bar.x - 3 - width
        width: 26
        height: row.height
        horizontalAlignment: Text.AlignRight
        text: row.window.percent
        color: IslandPalette.ink
        visible: row.showsPercent
        Accessible.ignored: true
    }

    QuotaBar {
        id: bar

        x: label.x - 3 - width
        anchors.verticalCenter: parent.verticalCenter
        fraction: row.window.fraction
        normalColor: row.window.isWeekly ? IslandPalette.blue : IslandPalette.systemGreen
    }

    QuotaText {
        id: label

        x: row.width - width
        width: 28
        height: row.height
        text: row.window.compactLabel
        Accessible.ignored: true
    }

    // The help of this row. Left of the bar, that of the whole meter is shown.
    Item {
        x: bar.x
        width: row.width - x
        height: row.height

        HelpTip { text: row.window.help }
    }
}
