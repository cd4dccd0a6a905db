import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: strip

    required property string cardID
    required property string tool
    required property string statusLine

    signal answered(bool accept, string cardID)

    fill: Qt.alpha(IslandPalette.amber, 0.14)

    contentItem: RowLayout {
        spacing: 8

        Symbol {
            name: "hand.raised.fill"
            size: 11
            color: IslandPalette.amber
        }

        StripWords {
            title: "Run " + strip.tool + "?"
            detail: strip.statusLine
            detailLines: 4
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
