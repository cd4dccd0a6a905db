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
    /// The part whose top should be in view: the day that is being picked, else the card.
    readonly property Item openPart: [card, leave, back][openPicker]

    function actionsOf(ids: var): var { return actions.filter(action => ids.test(action.id)) }
    function toggle(picker: int) { openPicker = openPicker === picker ? TravelPrefPromptCard.None : picker }
    function findFares() {
        const from = origin.draft, to = destination.draft // both are read before the first commit changes the trip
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

    TravelDateField {
        id: leave

        width: card.contentWidth
        title: "Leave"
        day: trip.depart
        dayText: trip.departText
        likelyDay: trip.likelyDepart
        earliest: trip.earliestDepart
        isOpen: card.openPicker === TravelPrefPromptCard.Leave
        onToggled: card.toggle(TravelPrefPromptCard.Leave)
        onPicked: day => trip.applyDepartDate(day)
    }

    TravelDateField {
        id: back

        width: card.contentWidth
        visible: trip.showsReturn
        title: "Return"
        day: trip.returnDay
        dayText: trip.returnText
        likelyDay: trip.likelyReturn
        earliest: trip.earliestReturn
        isOpen: card.openPicker === TravelPrefPromptCard.Return
        onToggled: card.toggle(TravelPrefPromptCard.Return)
        onPicked: day => trip.applyReturnDate(day)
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
