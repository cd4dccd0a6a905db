import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The model that answers, and whether it can.
PlainButton {
    id: pill

    required property string slug
    required property bool healthy
    required property bool isPickerShown

    help: isPickerShown ? "" : slug + "\nChoose model"
    horizontalPadding: 8
    verticalPadding: 3
    radius: height / 2
    fill: Qt.alpha(healthy ? IslandPalette.blue : IslandPalette.amber, 0.12)
    Accessible.name: "Choose model: " + slug

    contentItem: RowLayout {
        spacing: 5

        StatusDot {
            size: 5
            color: pill.healthy ? IslandPalette.green : IslandPalette.amber
        }

        IslandText {
            Layout.fillWidth: true
            text: pill.slug.split("/").pop() || pill.slug
            size: 9
            weight: Font.Medium
            monospaced: true
            color: pill.healthy ? IslandPalette.blue : IslandPalette.amber
            elide: Text.ElideMiddle
            Accessible.ignored: true
        }
    }
}
