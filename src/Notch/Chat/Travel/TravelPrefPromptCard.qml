import QtQuick
import QtQuick.Layouts
import Brillhaven

/// Completes the trip that the user has asked for, and starts the search.
ChatCard {
    id: card

    enum Picker { None, Leave, Return }

    readonly property var prompt: App.chat.chatInlinePrompt
    readonly property var actions: Array.from(prompt?.actions ?? [])
    property int openPicker: TravelPrefPromptCard.None
    /// Whose top should be in view: the button above the open picker, else the card.
    readonly property Item openPart: [card, leaveButton, returnButton][openPicker]

    function actionsOf(ids: var): var { return actions.filter(action => ids.test(action.id)) }
    function toggle(picker: int) { openPicker = openPicker === picker ? TravelPrefPromptCard.None : picker }
    function findFares() {
        const from = origin.draft, to = destination.draft // both before the first one changes the trip
        trip.commitOrigin(from)
        trip.commitDestination(to)
        App.chat.handleChatInlineAction(actionsOf(/^search$/)[0])
    }

    objectName: "travelCard"
    spacing: 10
    fill: IslandPalette.cardFill
    borderColor: IslandPalette.white(0.12)
    Accessible.name: title.text

    RowLayout {
        width: card.contentWidth
        spacing: 6

        TravelCardModel {
            id: trip

            onChanged: if (!showsReturn && card.openPicker === TravelPrefPromptCard.Return) card.toggle(card.openPicker)
        }

        Symbol {
            name: "airplane"
            color: IslandPalette.green
        }

        IslandText {
            id: title

            Layout.fillWidth: true
            text: card.prompt?.title ?? ""
            weight: Font.Bold
        }

        TextButton {
            text: "Dismiss"
            size: 9
            weight: Font.Medium
            color: IslandPalette.cardFaintInk
            onClicked: trip.dismiss()
        }
    }

    Row {
        spacing: 8

        TravelPlaceField {
            id: origin

            width: (card.contentWidth - arrow.width) / 2 - 8
            title: "From"
            place: trip.origin
            isResolved: trip.isOriginResolved
            onCommitted: text => trip.commitOrigin(text)
        }

        Symbol {
            id: arrow

            y: 22 * Typography.scale
            name: "arrow.right"
            color: IslandPalette.cardFaintInk
        }

        TravelPlaceField {
            id: destination

            width: origin.width
            title: "To"
            place: trip.destination
            isResolved: trip.isDestinationResolved
            onCommitted: text => trip.commitDestination(text)
        }
    }

    TravelChoiceRow {
        width: card.contentWidth
        caption: "Trip"
        actions: card.actionsOf(/^(oneway|round)$/)
        chosen: trip.chosen
        onPicked: action => App.chat.handleChatInlineAction(action)
    }

    TravelDateButton {
        id: leaveButton

        width: card.contentWidth
        title: "Leave"
        day: trip.departText
        isOpen: card.openPicker === TravelPrefPromptCard.Leave
        onClicked: card.toggle(TravelPrefPromptCard.Leave)
    }

    TravelDateButton {
        id: returnButton

        width: card.contentWidth
        visible: trip.showsReturn
        title: "Return"
        day: trip.returnText
        isOpen: card.openPicker === TravelPrefPromptCard.Return
        onClicked: card.toggle(TravelPrefPromptCard.Return)
    }

    MonthPicker {
        width: card.contentWidth
        visible: card.openPicker !== TravelPrefPromptCard.None
        day: returnButton.isOpen ? trip.returnDraft : trip.departDraft
        earliest: returnButton.isOpen ? trip.earliestReturn : trip.earliestDepart
        onPicked: day => returnButton.isOpen ? trip.applyReturnDate(day) : trip.applyDepartDate(day)
    }

    TravelChoiceRow {
        width: card.contentWidth
        caption: "Passengers"
        actions: card.actionsOf(/^pax-/)
        chosen: trip.chosen
        onPicked: action => App.chat.handleChatInlineAction(action)
    }

    TravelChoiceRow {
        width: card.contentWidth
        caption: "Leave time"
        actions: card.actionsOf(/^time-/)
        chosen: trip.chosen
        onPicked: action => App.chat.handleChatInlineAction(action)
    }

    CapsuleButton {
        objectName: "findFares"
        width: card.contentWidth
        text: "Find fares"
        size: 11
        verticalPadding: 7
        color: IslandPalette.deepInk
        fill: IslandPalette.green
        onClicked: card.findFares()
    }
}
