pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// One line of the chat.
ChatCard {
    id: bubble

    /// An `orchestratorChatMessage`. No binding reads a reply's text: for a long one, up to 200 times a second, that
    /// would keep the garbage collector busy.
    required property var message
    required property string personaName
    required property DictationController dictation
    /// The reply is still being written.
    property bool busy: false
    property string statusHint
    property bool isLastUserMessage: false
    /// The stretch of this item that is in view or close to it.
    property real nearTop: 0
    property real nearHeight: 0

    readonly property int role: message.role
    readonly property bool isUser: role === OrchestratorChatMessage.Role.User // qmllint disable unqualified
    readonly property bool isAssistant: role === OrchestratorChatMessage.Role.Assistant // qmllint disable unqualified
    readonly property bool editInPlace: isUser && isLastUserMessage && dictation.isAwaitingApproval
    readonly property bool isFormatted: ChatFeed.isFormatted(message)
    readonly property bool isThinking: isAssistant && busy && ChatFeed.isBlank(message)

    horizontalPadding: 11
    verticalPadding: 8
    spacing: 5
    fill: isUser ? Qt.alpha(IslandPalette.violet, 0.18) : IslandPalette.white(isAssistant ? 0.06 : 0.03)
    borderColor: isUser ? Qt.alpha(IslandPalette.violet, 0.42) : IslandPalette.white(isAssistant ? 0.08 : 0.05)
    Accessible.name: name.text

    IslandText {
        id: name

        width: bubble.contentWidth
        text: bubble.isUser ? "You" : bubble.isAssistant ? bubble.personaName : "System"
        horizontalAlignment: Text.AlignLeft
        maximumLineCount: 1
        size: 9
        weight: Font.Bold
        color: bubble.isUser ? IslandPalette.violet : IslandPalette.cardFaintInk
    }

    Column {
        spacing: 6

        Repeater {
            model: bubble.message.imagePaths.length

            ChatImagePreview {
                required property int index

                width: bubble.contentWidth
                path: bubble.message.imagePaths[index] ?? ""
            }
        }
    }

    Repeater {
        model: !bubble.isFormatted && !bubble.editInPlace && bubble.message.text !== "" ? 1 : 0

        SaidText {
            width: bubble.contentWidth
            message: bubble.message
            size: bubble.isUser ? 11.5 : 11
            lineSpacing: bubble.isUser ? 2.5 : 2
            color: bubble.isUser ? IslandPalette.ink : IslandPalette.secondaryInk
        }
    }

    Repeater {
        model: bubble.editInPlace ? 1 : 0

        TalkConfirmEditor {
            width: bubble.contentWidth
            dictation: bubble.dictation
        }
    }

    Repeater {
        model: bubble.isThinking ? 1 : 0

        ShimmerThinkingLabel {
            width: bubble.contentWidth
            statusHint: bubble.statusHint
        }
    }

    Repeater {
        model: bubble.isFormatted && !bubble.isThinking ? 1 : 0

        FormattedChatBody {
            width: bubble.contentWidth
            message: bubble.message
            nearTop: bubble.nearTop - y
            nearHeight: bubble.nearHeight
        }
    }
}
