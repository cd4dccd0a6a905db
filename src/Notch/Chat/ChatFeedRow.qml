import QtQuick
import Brillhaven

/// A message's bubble and the gap under it. A blank reply takes no room while a spoken line is under review.
Item {
    id: row

    /// An `orchestratorChatMessage`; compiled bindings can't read an enumeration from a typed record.
    required property var item
    required property string key

    height: bubble.isLeftOut ? 0 : bubble.height + 8

    IslandChatBubble {
        id: bubble

        readonly property bool isLeftOut: dictation.isAwaitingApproval && isAssistant && ChatFeed.isChatEllipsisOnly(text)

        width: row.width
        visible: !isLeftOut
        role: row.item.role
        text: row.item.text
        imagePaths: row.item.imagePaths
        personaName: App.companion.companionName
        dictation: ChatFeed.dictation
        busy: row.key === ChatFeed.streamingId
        statusHint: ChatFeed.statusHint
        isLastUserMessage: row.key === ChatFeed.lastUserId
    }
}
