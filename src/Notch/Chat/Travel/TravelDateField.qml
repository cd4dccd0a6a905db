pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

/// One day of the trip, with the month to pick it from right below while that is open.
Column {
    id: field

    required property string title
    /// `day` and `dayText` are empty until a day is chosen.
    required property string day
    required property string dayText
    required property string likelyDay
    required property string earliest
    required property bool isOpen

    signal toggled()
    signal picked(day: string)

    spacing: 10

    PlainButton {
        objectName: "travel" + field.title
        width: field.width
        text: field.title + ": " + (field.dayText || "Choose date")
        horizontalPadding: 8
        verticalPadding: 6
        radius: 8
        fill: IslandPalette.white(field.isOpen ? 0.1 : 0.06)

        contentItem: RowLayout {
            TravelCaption {
                Layout.preferredWidth: 52 * Typography.scale
                text: field.title
                size: 10
            }

            IslandText {
                Layout.fillWidth: true
                text: field.dayText || "Choose date"
                weight: Font.DemiBold
                color: field.dayText ? IslandPalette.ink : IslandPalette.amber
            }

            Symbol {
                name: field.isOpen ? "chevron.up" : "calendar"
                size: 9
                color: IslandPalette.cardSecondaryInk
            }
        }

        onClicked: field.toggled()
    }

    Repeater {
        model: field.isOpen ? 1 : 0

        MonthPicker {
            width: field.width
            day: field.day
            likelyDay: field.likelyDay
            earliest: field.earliest
            onPicked: day => field.picked(day)
        }
    }
}
