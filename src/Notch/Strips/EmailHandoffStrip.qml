import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: strip

    required property string requestID
    required property string senderAddress
    required property string pasteText

    signal answered(bool approve, string requestID)

    fill: Qt.alpha(IslandPalette.amber, 0.14)

    contentItem: ColumnLayout {
        spacing: 6
        Accessible.role: Accessible.Grouping
        Accessible.name: words.title + " From " + words.detail

        RowLayout {
            spacing: 8

            Symbol {
                name: "envelope.badge.fill"
                size: 11
                color: IslandPalette.amber
            }

            StripWords {
                id: words

                title: "Paste this email into the agent?"
                detail: strip.senderAddress || "Unparsed sender"
            }

            ChoiceButtons {
                cardID: strip.requestID
                yesText: "Approve"
                yesHelp: "Paste the text below into the agent"
                noHelp: "Don't paste this email"
                onAnswered: (yes, cardID) => strip.answered(yes, cardID)
            }
        }

        PastePreview {
            Layout.fillWidth: true
            cardID: strip.requestID
            text: strip.pasteText
        }
    }
}
