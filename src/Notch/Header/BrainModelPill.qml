import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The model that answers, and whether it can.
PlainButton {
    id: pill

    required property string slug
    required property color accent ///< green if it answers
    required property bool isPickerShown
    readonly property color ink: Qt.colorEqual(accent, IslandPalette.green) ? IslandPalette.blue : accent

    help: isPickerShown ? "" : slug + "\nChoose model"
    horizontalPadding: 8
    verticalPadding: 3
    radius: height / 2
    fill: Qt.alpha(ink, 0.12)
    Accessible.name: "Choose model: " + slug

    contentItem: RowLayout {
        spacing: 5

        StatusDot {
            size: 5
            color: pill.accent
        }

        IslandText {
            Layout.fillWidth: true
            text: pill.slug.split("/").pop() || pill.slug
            size: 9
            weight: Font.Medium
            monospaced: true
            color: pill.ink
            elide: Text.ElideMiddle
            Accessible.ignored: true
        }
    }
}
