import QtQuick
import Brillhaven

StripCard {
    id: strip

    required property var card

    signal answered(bool accept, string cardID)
    signal lessOften()

    fill: Qt.alpha(IslandPalette.amber, 0.14)

    contentItem: ConfirmQuestion {
        card: strip.card
        onAnswered: (accept, cardID) => strip.answered(accept, cardID)
        onLessOften: strip.lessOften()
    }
}
