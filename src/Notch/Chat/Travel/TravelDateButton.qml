import QtQuick
import QtQuick.Layouts
import Brillhaven

PlainButton {
    id: button

    required property string title
    /// Empty until one is chosen.
    required property string day
    required property bool isOpen
    readonly property string dayText: day || "Choose date"

    objectName: "travel" + title
    text: title + ": " + dayText
    horizontalPadding: 8
    verticalPadding: 6
    radius: 8
    fill: IslandPalette.white(isOpen ? 0.1 : 0.06)

    contentItem: RowLayout {
        TravelCaption {
            Layout.preferredWidth: 52 * Typography.scale
            text: button.title
            size: 10
        }

        IslandText {
            Layout.fillWidth: true
            text: button.dayText
            weight: Font.DemiBold
            color: button.day ? IslandPalette.ink : IslandPalette.amber
        }

        Symbol {
            name: button.isOpen ? "chevron.up" : "calendar"
            size: 9
            color: IslandPalette.cardSecondaryInk
        }
    }
}
