pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// All session cards, and below them the tools for the list.
ListView {
    id: feed

    readonly property int filteredSessionCount: rows.filteredSessionCount
    readonly property sessionSelection selection: rows.selection
    property bool owesScrollToWaitingSession: true
    property bool wasAtTop: true
    /// The row that had the focus before the last change of the rows, or -1.
    property int keyRow: -1
    property bool isOpening: false

    function later(work: var) {
        Qt.callLater(work) // qmllint disable
    }

    function scrollToAgentWaitSession() {
        if (!visible || height <= 0 || !owesScrollToWaitingSession)
            return
        owesScrollToWaitingSession = false
        rows.refresh()
        const index = rows.rowOfSession(App.sessions.agentWaitFocusSessionId ?? "")
        if (index >= 0)
            positionViewAtIndex(index, ListView.Center)
    }

    function scrollToTop() {
        positionViewAtBeginning()
        contentY = originY - topMargin
    }

    function shownRows(): var {
        return Array.from(contentItem.children).filter(item => item instanceof SessionFeedDelegate)
    }

    function orderTabs() {
        TabOrder.sortByPlace(contentItem)
    }

    /// The row with the focus becomes the current one, which the list keeps even when it is scrolled away.
    function followKeys(index: int) {
        currentIndex = index
        positionViewAtIndex(index, ListView.Contain)
        orderTabs()
    }

    function moveKeys(isDown: bool) {
        const next = Window.activeFocusItem.nextItemInFocusChain(isDown)
        let owner = next
        while (owner && owner !== feed)
            owner = owner.parent
        const step = next.mapToItem(Window.activeFocusItem, 0, 0).y
        if (owner && (isDown ? step >= 0 : step <= 0))
            next.forceActiveFocus(isDown ? Qt.TabFocusReason : Qt.BacktabFocusReason)
    }

    /// If the control with the focus is gone, the one in its place gets it.
    function keepKeys() {
        forceLayout()
        if (Window.activeFocusItem?.activeFocusOnTab)
            return
        const index = Math.min(keyRow, count - 1)
        positionViewAtIndex(index, ListView.Contain)
        orderTabs()
        itemAtIndex(index)?.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    }

    clip: true
    topMargin: 2
    bottomMargin: 2
    // Rows just outside the view are made too, so that the focus can move there.
    displayMarginBeginning: 60
    displayMarginEnd: 60
    flickableDirection: Flickable.AutoFlickIfNeeded
    boundsBehavior: Flickable.StopAtBounds
    pixelAligned: true
    currentIndex: -1
    highlightFollowsCurrentItem: false
    keyNavigationEnabled: false
    Accessible.role: Accessible.List
    Accessible.name: "Sessions"

    Keys.onDownPressed: moveKeys(true)
    Keys.onUpPressed: moveKeys(false)
    onVisibleChanged: later(scrollToAgentWaitSession)
    onHeightChanged: later(scrollToAgentWaitSession)
    Component.onCompleted: later(scrollToAgentWaitSession)

    model: SessionFeedModel {
        id: rows

        app: App
        isShown: feed.visible
        onIsShownChanged: feed.isOpening = isShown
        onAboutToRefresh: {
            feed.wasAtTop = feed.atYBeginning && !feed.moving
            feed.keyRow = feed.currentItem?.activeFocus ? feed.currentIndex : -1
            feed.shownRows().forEach(row => row.formerPlace = row.y - feed.contentY)
        }
        // The list keeps the rows in view in place, so a new first row would stand above them, unseen.
        onRefreshed: {
            if (feed.wasAtTop)
                feed.scrollToTop()
            if (feed.keyRow >= 0)
                feed.keepKeys()
            feed.forceLayout()
            if (!feed.isOpening) // else nobody has aimed at a card yet
                feed.shownRows().filter(row => row.formerPlace !== row.y - feed.contentY).forEach(row => row.settle())
            feed.isOpening = false
        }
    }

    delegate: SessionFeedDelegate {
        required property int index

        width: feed.width
        onToggleStack: stackId => rows.toggleStack(stackId)
        onYChanged: feed.later(feed.orderTabs)
        onActiveFocusChanged: if (activeFocus && !ListView.isCurrentItem) feed.followKeys(index)
    }

    EvenWheel { view: feed }

    SessionNotice {
        id: notice

        objectName: "notice"
        parent: feed
        x: Math.round((feed.width - width) / 2)
        y: feed.height - height - 8
    }

    // Sessions that wait for the user stand at the top.
    Connections {
        target: App.island

        function onSurfaceChanged() {
            if (App.island.surface === IslandState.IslandSurface.Expanded)
                feed.scrollToTop()
        }
    }

    Connections {
        target: App.sessions

        function onAgentWaitFocusTokenChanged() {
            feed.owesScrollToWaitingSession = true
            feed.later(feed.scrollToAgentWaitSession)
        }
        function onSessionActivationFailed(sentence: string) {
            notice.say(sentence)
        }
    }
}
