import QtQuick
import Brillhaven

/// The question that waits for a yes or no.
Rectangle {
    id: approval

    required property var card
    required property real mostStatusHeight

    signal answered(bool accept, string cardID)
    signal lessOften()

    objectName: "hudApproval"
    implicitHeight: question.implicitHeight + 16
    radius: 10
    color: Qt.alpha(IslandPalette.amber, 0.16)

    ConfirmQuestion {
        id: question

        x: 8
        y: 8
        width: parent.width - 16
        card: approval.card
        textScale: 1
        highest: approval.mostStatusHeight
        onAnswered: (accept, cardID) => approval.answered(accept, cardID)
        onLessOften: approval.lessOften()
    }
}
