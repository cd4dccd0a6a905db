import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: strip

    required property string cardID
    required property string tool
    required property string detail
    required property string statusLine

    signal answered(bool accept, string cardID)

    fill: Qt.alpha(IslandPalette.amber, 0.14)

    contentItem: RowLayout {
        spacing: 8
        Accessible.role: Accessible.Grouping
        Accessible.name: "Run " + strip.tool + "? " + strip.detail

        Symbol {
            name: "hand.raised.fill"
            size: 11
            color: IslandPalette.amber
        }

        ColumnLayout {
            spacing: 2

            IslandText {
                Layout.fillWidth: true
                text: "Run " + strip.tool + "?"
                size: 11
                weight: Font.Bold
                maximumLineCount: 1
            }

            PastePreview {
                Layout.fillWidth: true
                name: "What would run"
                highest: 110
                cardID: strip.cardID
                text: strip.statusLine
            }
        }

        ChoiceButtons {
            cardID: strip.cardID
            yesText: "Yes"
            yesHelp: "Run " + strip.tool
            noHelp: "Don't run " + strip.tool
            onAnswered: (yes, cardID) => strip.answered(yes, cardID)
        }
    }
}
