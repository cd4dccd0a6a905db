import QtQuick
import QtQuick.Layouts
import Brillhaven

/// Stands in the place of something that this version lacks, and says so. Its children come below the words.
Item {
    id: note

    required property string symbol
    required property string title
    property string detail
    default property alias actions: actionRow.data

    clip: column.height > height

    ColumnLayout {
        id: column

        y: Math.max(0, Math.round((note.height - height) * 0.45))
        width: note.width
        spacing: 4

        Rectangle {
            Layout.alignment: Qt.AlignHCenter
            Layout.bottomMargin: 6
            implicitWidth: 44
            implicitHeight: 44
            visible: note.height > 120
            radius: 22
            color: IslandPalette.white(0.05)

            Symbol {
                anchors.centerIn: parent
                name: note.symbol
                size: 16
                color: IslandPalette.secondaryInk
            }
        }

        IslandText {
            Layout.alignment: Qt.AlignHCenter
            text: note.title
            size: 12
            weight: Font.Medium
            color: IslandPalette.primaryInk
        }

        IslandText {
            Layout.alignment: Qt.AlignHCenter
            visible: text !== ""
            text: note.detail
            size: 10
            color: IslandPalette.secondaryInk
        }

        Row {
            id: actionRow

            Layout.alignment: Qt.AlignHCenter
            Layout.topMargin: 8
        }
    }
}
