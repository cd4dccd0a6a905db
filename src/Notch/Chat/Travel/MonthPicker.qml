pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A month to pick a day from. Turning the pages picks no day.
Column {
    id: picker

    /// The chosen day, as in "2026-05-01", or empty.
    required property string day
    /// A day of the month that is shown while none is chosen.
    required property string likelyDay
    /// No day before it can be picked.
    property string earliest
    property int pagesTurned: 0
    // Noon, an hour that no change of the clocks skips.
    readonly property date first: {
        const [year, month] = (day || likelyDay).split("-")
        return new Date(Number(year), Number(month) - 1 + pagesTurned, 1, 12)
    }
    readonly property int firstWeekday: Qt.locale().firstDayOfWeek

    signal picked(day: string)

    spacing: 4
    onDayChanged: pagesTurned = 0

    Item {
        width: picker.width
        height: 20

        TextButton {
            objectName: "earlierMonth"
            width: 28
            height: parent.height
            symbol: "chevron.left"
            color: IslandPalette.green
            help: "Previous month"
            enabled: Qt.formatDate(picker.first, "yyyy-MM") > picker.earliest.slice(0, 7)
            onClicked: --picker.pagesTurned
        }

        IslandText {
            anchors.centerIn: parent
            text: picker.first.toLocaleDateString(Qt.locale(), "MMMM yyyy")
            weight: Font.DemiBold
        }

        TextButton {
            objectName: "laterMonth"
            anchors.right: parent.right
            width: 28
            height: parent.height
            symbol: "chevron.right"
            color: IslandPalette.green
            help: "Next month"
            onClicked: ++picker.pagesTurned
        }
    }

    Grid {
        columns: 7

        Repeater {
            model: 7

            TravelCaption {
                required property int index

                width: Math.floor(picker.width / 7)
                horizontalAlignment: Text.AlignHCenter
                text: Qt.locale().dayName((picker.firstWeekday + index) % 7, Locale.ShortFormat)
            }
        }

        Repeater {
            model: 42

            TextButton {
                required property int index
                readonly property date shown: new Date(picker.first.getFullYear(), picker.first.getMonth(),
                                                       1 + index - (picker.first.getDay() - picker.firstWeekday + 7) % 7, 12)
                readonly property bool isChosen: objectName === picker.day

                objectName: Qt.formatDate(shown, "yyyy-MM-dd")
                width: Math.floor(picker.width / 7)
                height: 22
                radius: 11
                enabled: shown.getMonth() === picker.first.getMonth() && objectName >= picker.earliest
                text: shown.getDate()
                color: isChosen ? IslandPalette.deepInk : enabled ? IslandPalette.ink : IslandPalette.faintInk
                fill: isChosen ? IslandPalette.green : "transparent"
                Accessible.name: shown.toLocaleDateString()
                onClicked: picker.picked(objectName)
            }
        }
    }
}
