import QtQuick
import Brillhaven

/// A message's bubble and the gap under it. The list's arrow keys come to it. A blank reply takes no room while a spoken line is under review.
Item {
    id: row

    /// An `orchestratorChatMessage`; compiled bindings can't read an enumeration from a typed record.
    required property var item
    required property string key
    required property real viewTop
    required property real viewHeight

    height: bubble.isLeftOut ? 0 : bubble.height + 8
    Accessible.role: Accessible.ListItem
    Accessible.focusable: true
    // The words of all messages would be copied at each piece of a reply.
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
        // In steps, so that most frames of a scroll change nothing.
        nearTop: 100 * Math.floor((row.viewTop - row.y) / 100) - 50
        nearHeight: row.viewHeight + 200
    }

    DigestWatch {
        message: row
        digest: row.item.above
        view: row.ListView.view
    }

    FocusRing {
        parent: bubble
        anchors.margins: 1
        visible: row.activeFocus
        innerRadius: 11
    }
}
