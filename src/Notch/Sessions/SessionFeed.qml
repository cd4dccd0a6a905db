pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// All cards, with the tools for the list below them.
ListView {
    id: feed

    readonly property int filteredSessionCount: rows.filteredSessionCount
    readonly property sessionSelection selection: rows.selection
    property bool owesScrollToWaitingSession: true
    property bool wasAtTop: true
    /// The row that had the keys when the rows last changed, or -1.
    property int keyRow: -1
    property int rowsBeforeMore: -1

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

    function orderTabs() {
        TabOrder.sortByPlace(contentItem)
    }

    /// As the current row it also outlives being scrolled away.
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

    /// When the control that had the keys is gone, the one in its place gets them.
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
    // The neighbours of the rows in view exist, so the keys can go there.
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
        onAboutToRefresh: {
            feed.wasAtTop = feed.atYBeginning && !feed.moving
            feed.keyRow = feed.currentItem?.activeFocus ? feed.currentIndex : -1
        }
        // A list holds on to the rows in view: what comes first now would be put above them, unseen.
        onRefreshed: {
            if (feed.wasAtTop)
                feed.scrollToTop()
            if (feed.keyRow >= 0)
                feed.keepKeys()
            if (feed.rowsBeforeMore >= 0 && feed.count > feed.rowsBeforeMore) {
                feed.rowsBeforeMore = -1
                settling.restart()
            }
        }
    }

    delegate: SessionFeedDelegate {
        required property int index

        width: feed.width
        onToggleStack: stackId => rows.toggleStack(stackId)
        onMoreWanted: feed.rowsBeforeMore = feed.count
        onYChanged: feed.later(feed.orderTabs)
        onActiveFocusChanged: if (activeFocus && !ListView.isCurrentItem) feed.followKeys(index)
    }

    // A second click on "Load more" must not resume the agent whose card has just taken its place.
    Timer {
        id: settling

        interval: 500
    }
    MouseArea {
        parent: feed
        anchors.fill: parent
        enabled: settling.running
    }

    SessionNotice {
        id: notice

        objectName: "notice"
        parent: feed
        x: Math.round((feed.width - width) / 2)
        y: feed.height - height - 8
    }

    // There stands whoever waits for the user.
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
