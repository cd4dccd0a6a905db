import QtQuick
import Brillhaven

/// The island's chat. Whatever is new scrolls it to its end, unless the user has scrolled away from there.
ListView {
    id: feed

    /// Rows know their true height only after they were asked for.
    property bool followsEnd: true
    readonly property real endY: originY + Math.max(0, contentHeight - height)
    readonly property Item openPart: (footerItem as ChatFeedEnd)?.openPart ?? null
    readonly property string promptId: App.chat.chatInlinePrompt?.id ?? ""
    readonly property var focused: Window.activeFocusItem
    readonly property string focusedLink: focused?.chosenLink ?? ""

    function soon(work: var) {
        Qt.callLater(work) // qmllint disable
    }

    function scrollChatToEnd() {
        followsEnd = true
        soon(glideToEnd)
    }

    function glideToEnd() {
        // A glide would lag behind a streaming reply, and make every row on a long way.
        if (ChatFeed.streamingId || !visible || endY - contentY > height) {
            glide.stop()
            stayAtEnd()
        } else {
            glide.to = restingY()
            glide.restart()
        }
    }

    function stayAtEnd() {
        if (!followsEnd || glide.running)
            return
        positionViewAtEnd()
        if (openPart)
            contentY = restingY()
    }

    /// The end, unless that hides the top of a card.
    function restingY(): real {
        return openPart ? Math.max(originY, Math.min(endY, openPart.mapToItem(contentItem, 0, 0).y - 4)) : endY
    }

    function leaveEnd() {
        followsEnd = false
        glide.stop()
    }

    function scrollBy(distance: real) {
        leaveEnd()
        contentY = Math.max(originY, Math.min(endY, contentY + distance))
        followsEnd = contentY >= endY
    }

    /// Brings the link or button that the keys have reached into view.
    function revealFocus() {
        let ancestor = focused
        while (ancestor && ancestor !== contentItem)
            ancestor = ancestor.parent
        if (!ancestor || !(focused.chosenLink || focused.visualFocus))
            return
        const area = focused.cursorRectangle ?? Qt.rect(0, 0, focused.width, focused.height)
        const top = mapFromItem(focused, area.x, area.y).y
        const overhang = top + area.height - height
        if (top < 0 || overhang > 0)
            scrollBy(top < 0 ? top - 4 : overhang + 4)
    }

    objectName: "chatTranscriptFeed"
    model: App.chat.orchestratorChatModel
    delegate: ChatFeedRow {
        width: ListView.view.width - 2
        viewTop: ListView.view.contentY
        viewHeight: ListView.view.height
    }
    footer: ChatFeedEnd { width: ListView.view.width - 2 }
    currentIndex: -1
    keyNavigationEnabled: false
    clip: true
    pixelAligned: true
    flickableDirection: Flickable.AutoFlickIfNeeded
    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: "Chat"
    Accessible.description: "Arrow and page keys scroll it"

    Component.onCompleted: stayAtEnd()
    onVisibleChanged: if (visible) scrollChatToEnd()
    onPromptIdChanged: scrollChatToEnd()
    onOpenPartChanged: scrollChatToEnd()
    onHeightChanged: stayAtEnd()
    onContentHeightChanged: soon(stayAtEnd)
    onFocusedChanged: soon(revealFocus)
    onFocusedLinkChanged: soon(revealFocus)
    onMovementStarted: leaveEnd()
    onMovementEnded: followsEnd = contentY >= endY - 1

    Keys.onPressed: event => {
        const distance = {
            [Qt.Key_Up]: -40, [Qt.Key_Down]: 40,
            [Qt.Key_PageUp]: -0.9 * height, [Qt.Key_PageDown]: 0.9 * height
        }[event.key]
        event.accepted = distance !== undefined || event.key === Qt.Key_Home || event.key === Qt.Key_End
        if (distance !== undefined) {
            scrollBy(distance)
        } else if (event.key === Qt.Key_Home) {
            leaveEnd()
            positionViewAtBeginning()
        } else if (event.key === Qt.Key_End) {
            scrollChatToEnd()
        }
    }

    Connections {
        target: App.chat

        function onChatRevisionChanged() {
            // A stream is followed as the content grows, not at each of its pieces.
            if (feed.followsEnd && !ChatFeed.streamingId)
                feed.scrollChatToEnd()
        }
        function onIsChatBusyChanged() {
            if (App.chat.isChatBusy || feed.followsEnd)
                feed.scrollChatToEnd()
        }
    }

    NumberAnimation {
        id: glide

        target: feed
        property: "contentY"
        duration: 120
        easing.type: Easing.OutQuad
        onFinished: feed.stayAtEnd()
    }

    FocusRing {
        parent: feed
        anchors.margins: 0
        visible: feed.focused === feed
        innerRadius: 10
    }
}
