import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Brillhaven

/// A tool call that waits for a yes or no.
Rectangle {
    id: card

    required property string cardID
    required property string tool
    required property string detail
    required property real mostStatusHeight

    signal answered(bool accept, string cardID)

    objectName: "hudApproval"
    implicitHeight: row.implicitHeight + 16
    radius: 10
    color: Qt.alpha(IslandPalette.amber, 0.16)
    Accessible.role: Accessible.Grouping
    Accessible.name: "Run " + tool + "? " + detail

    RowLayout {
        id: row

        x: 8
        y: 8
        width: parent.width - 16
        spacing: 8

        Symbol {
            name: "hand.raised.fill"
            size: 12
            textScale: 1
            color: IslandPalette.amber
        }

        ColumnLayout {
            spacing: 2

            IslandText {
                Layout.fillWidth: true
                text: "Run " + card.tool + "?"
                size: 12
                textScale: 1
                weight: Font.Bold
                maximumLineCount: 1
            }

            Flickable {
                Layout.fillWidth: true
                Layout.preferredHeight: Math.min(contentHeight, card.mostStatusHeight)
                contentHeight: status.height
                clip: true
                boundsBehavior: Flickable.StopAtBounds
                T.ScrollBar.vertical: IslandScrollBar {}

                IslandText {
                    id: status

                    width: parent.width
                    text: StatusStripsModel.confirmStatusLine
                    size: 10
                    textScale: 1
                    color: IslandPalette.cardSecondaryInk
                    wrapMode: Text.Wrap
                    elide: Text.ElideNone
                }
            }
        }

        ChoiceButtons {
            cardID: card.cardID
            yesText: "Yes"
            yesHelp: "Run " + card.tool
            noHelp: "Don't run " + card.tool
            onAnswered: (yes, cardID) => card.answered(yes, cardID)
        }
    }

    Timer {
        interval: 1000
        repeat: true
        triggeredOnStart: true
        running: card.visible
        onTriggered: StatusStripsModel.readClock()
    }
}
