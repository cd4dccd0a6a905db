import QtQuick
import Brillhaven

/// A message's bubble and the gap below. The list's arrow keys move to it. An empty reply takes no room while the user
/// reviews a spoken line.
Item {
    id: row

    /// An `orchestratorChatMessage`; compiled bindings can't read an enumeration from a typed record.
    required property var item
    required property string key
    required property real viewTop
    required property real viewHeight
    readonly property bool isAnswer: bubble.isAssistant

    height: bubble.isLeftOut ? 0 : bubble.height + 8
    Accessible.role: Accessible.ListItem
    Accessible.focusable: true
    // Only for the current row: otherwise the words of all messages would be copied at each piece of a reply.
    Accessible.name: ListView.isCurrentItem ? ChatFeed.spoken(item) : ""

    IslandChatBubble {
        id: bubble

        readonly property bool isLeftOut: dictation.isAwaitingApproval && isAssistant && ChatFeed.isBlank(message)

        width: row.width
        visible: !isLeftOut
        message: row.item
        personaName: App.companion.companionName
        dictation: ChatFeed.dictation
        busy: row.key === ChatFeed.streamingId
        statusHint: ChatFeed.statusHint
        isLastUserMessage: row.key === ChatFeed.lastUserId
        // In steps of 100, so that most frames of a scroll change nothing.
        nearTop: 100 * Math.floor((row.viewTop - row.y) / 100) - 50
        nearHeight: row.viewHeight + 200
    }

    FocusRing {
        parent: bubble
        anchors.margins: 1
        visible: row.activeFocus
        innerRadius: 11
    }
}
