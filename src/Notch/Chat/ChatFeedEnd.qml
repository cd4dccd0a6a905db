import QtQuick
import Brillhaven

/// What stands behind the last message: a hint in an empty chat, the thinking bubble, or the trip's card.
Column {
    id: end

    /// The part of the trip's card whose top should be in view, however high it is.
    readonly property Item openPart: trip.item?.openPart ?? null

    spacing: 8

    SelectableText {
        objectName: "emptyChatHint"
        width: end.width
        visible: App.chat.orchestratorChatModel.count === 0
        text: "Type below or hold " + App.presentation.talkKey + "."
        color: IslandPalette.secondaryInk
        padding: 12
        topPadding: 10
        bottomPadding: 10
    }

    IslandChatBubble {
        objectName: "chat-busy"
        width: end.width
        visible: busy
        message: ChatFeed.comingReply
        personaName: App.companion.companionName
        dictation: ChatFeed.dictation
        busy: ChatFeed.showsThinkingBubble
        statusHint: ChatFeed.statusHint
    }

    Loader {
        id: trip

        width: end.width
        active: App.chat.chatInlinePrompt !== undefined
        visible: active
        source: "Travel/TravelPrefPromptCard.qml"
    }

    Item {
        objectName: "chat-bottom"
        width: 1
        height: 1
    }
}
