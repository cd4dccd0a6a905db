import QtQuick
import Brillhaven

/// The island's chat. News scroll it to its end, but no further than to the beginning of a long answer, and not at all
/// once the user has scrolled away.
ListView {
    id: feed

    /// Kept apart from the position, since rows know their true height only once they were asked for.
    property bool followsEnd: true
    property bool showsBeginning: true ///< not once the user has scrolled on from there
    readonly property Item openPart: (footerItem as ChatFeedEnd)?.openPart ?? null
    readonly property string promptId: App.chat.chatInlinePrompt?.id ?? ""
    readonly property var focused: Window.activeFocusItem
    readonly property string focusedLink: focused?.chosenLink ?? ""
    readonly property bool isAnswerSelected: Boolean(focused?.answer && focused.selectionStart < focused.selectionEnd)

    /// Not a property: where new rows push out as many old ones, nobody is told that `originY` has changed.
    function endY(): real {
        return originY + Math.max(0, contentHeight - height)
    }

    function soon(work: var) {
        Qt.callLater(work) // qmllint disable
    }

    function scrollChatToEnd() {
        followsEnd = true
        showsBeginning = true
        soon(glideToEnd)
    }

    function glideToEnd() {
        if (!followsEnd)
            return
        // Jumps where a glide would lag behind a streaming reply, or make every row on a long way.
        if (ChatFeed.streamingId || !visible || endY() - contentY > height) {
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
        if (!itemAtIndex(count - 1)) // from the beginning of a long answer, this would go there and back for ever
            positionViewAtEnd()
        contentY = restingY()
    }

    /// The end, unless that hides the top of a card or the beginning of the answer.
    function restingY(): real {
        const last = itemAtIndex(count - 1) as ChatFeedRow
        const top = openPart ? openPart.mapToItem(contentItem, 0, 0).y : last?.isAnswer && showsBeginning ? last.y : Infinity
        return Math.max(originY, Math.min(endY(), top - 4))
    }

    function leaveEnd() {
        followsEnd = false
        showsBeginning = false
        glide.stop()
    }

    function scrollBy(distance: real) {
        leaveEnd()
        contentY = Math.max(originY, Math.min(endY(), contentY + distance))
        followsEnd = contentY >= endY()
    }

    /// Moves the focus to the message before or after the one that has it. A long message is scrolled through first.
    function readOn(step: int) {
        const read = currentItem?.activeFocus ? currentItem : null
        const rest = !read ? 0 : step < 0 ? contentY - read.y : read.y + read.height - contentY - height
        if (rest > 1)
            return scrollBy(step * Math.min(rest, 0.8 * height))
        const middle = followsEnd ? -1 : indexAt(1, contentY + height / 2)
        let next = read ? currentIndex + step : middle < 0 ? count - 1 : middle
        while (itemAtIndex(next)?.height === 0)
            next += step
        if (next < 0 || next >= count)
            return scrollBy(40 * step)
        leaveEnd()
        currentIndex = next
        currentItem.forceActiveFocus()
        positionViewAtIndex(next, ListView.Contain)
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
    highlightFollowsCurrentItem: false
    keyNavigationEnabled: false
    clip: true
    pixelAligned: true
    flickableDirection: Flickable.AutoFlickIfNeeded
    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: "Chat"
    Accessible.description: "Arrow keys read it message by message"

    Component.onCompleted: stayAtEnd()
    onVisibleChanged: if (visible) scrollChatToEnd()
    onPromptIdChanged: scrollChatToEnd()
    onOpenPartChanged: scrollChatToEnd()
    onHeightChanged: stayAtEnd()
    onContentHeightChanged: soon(stayAtEnd)
    onFocusedChanged: soon(revealFocus)
    onFocusedLinkChanged: soon(revealFocus)
    // The growing reply would move the words from beneath the pointer that selects them.
    onIsAnswerSelectedChanged: if (isAnswerSelected && ChatFeed.streamingId) leaveEnd()
    onMovementStarted: leaveEnd()
    onMovementEnded: followsEnd = contentY >= endY() - 1

    Keys.onPressed: event => {
        const distance = {
            [Qt.Key_PageUp]: -0.9 * height, [Qt.Key_PageDown]: 0.9 * height
        }[event.key]
        const step = {[Qt.Key_Up]: -1, [Qt.Key_Down]: 1}[event.key]
        event.accepted = distance !== undefined || step !== undefined
                         || event.key === Qt.Key_Home || event.key === Qt.Key_End
        if (step !== undefined) {
            readOn(step)
        } else if (distance !== undefined) {
            scrollBy(distance)
        } else if (event.key === Qt.Key_Home) {
            leaveEnd()
            positionViewAtBeginning()
        } else if (event.key === Qt.Key_End) {
            leaveEnd()
            followsEnd = true
            soon(glideToEnd)
        }
    }

    EvenWheel { view: feed }

    Connections {
        target: App.chat

        function onChatRevisionChanged() {
            // A stream is followed as the content grows, not at each of its pieces.
            if (feed.followsEnd && !ChatFeed.streamingId)
                feed.soon(feed.glideToEnd)
        }
        function onIsChatBusyChanged() {
            if (App.chat.isChatBusy)
                feed.scrollChatToEnd()
            else if (feed.followsEnd)
                feed.soon(feed.glideToEnd)
        }
    }

    Motion {
        id: glide

        target: feed
        property: "contentY"
        time: 120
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
