import QtQuick
import Brillhaven

/// "No" and "Yes" for the question with `cardID`. A press that began on another question doesn't answer this one.
Row {
    id: buttons

    required property string cardID
    required property bool takesYes ///< true once the user has had time to read the question
    required property string yesHelp
    required property string noHelp

    signal answered(bool yes, string cardID)

    component Choice: CapsuleButton {
        required property string cardID
        property string pressedCardID

        signal chosen(string cardID)

        onPressed: pressedCardID = cardID
        onCanceled: pressedCardID = ""
        onClicked: {
            const drawn = pressedCardID || cardID
            pressedCardID = ""
            chosen(drawn)
        }
    }

    spacing: 8

    Choice {
        objectName: "choiceNo"
        cardID: buttons.cardID
        text: "No"
        help: buttons.noHelp
        onChosen: cardID => buttons.answered(false, cardID)
    }

    Choice {
        objectName: "choiceYes"
        cardID: buttons.cardID
        enabled: buttons.takesYes
        text: "Yes"
        help: buttons.yesHelp
        color: IslandPalette.deepInk
        fill: IslandPalette.green
        onChosen: cardID => buttons.answered(true, cardID)
    }
}
