import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: strip

    required property string requestID
    required property string senderAddress
    required property string pasteText

    signal answered(bool approve, string requestID)

    readonly property string question: "Paste this email into the agent?"
    readonly property string sender: senderAddress || "Unparsed sender"

    fill: Qt.alpha(IslandPalette.amber, 0.14)

    contentItem: ColumnLayout {
        spacing: 6
        Accessible.role: Accessible.Grouping
        Accessible.name: strip.question + " From " + strip.sender + ": " + strip.pasteText

        RowLayout {
            spacing: 8

            Symbol {
                name: "envelope.badge.fill"
                size: 11
                color: IslandPalette.amber
            }

            StripWords {
                title: strip.question
                detail: strip.sender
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
