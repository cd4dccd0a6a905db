import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Scrolls the pane of the chosen tab. A pane is read and made when its tab is chosen, and deleted when it is left.
Flickable {
    id: view

    required property SettingsPaneChrome frame

    readonly property var panes: ({
        voice: "../Panes/VoicePane.qml",
        type: "../Panes/TypePane.qml",
        brain: "../Panes/BrainPane.qml",
        companion: "../Panes/CompanionPane.qml",
        general: "../Panes/GeneralPane.qml",
        advanced: "../Panes/AdvancedPane.qml"
    })
    readonly property string tab: frame.tab
    /// The focused item; null while the focus is outside the pane.
    readonly property Item focusedItem: {
        let ancestor = Window.activeFocusItem
        while (ancestor && ancestor !== pane)
            ancestor = ancestor.parent
        return ancestor ? Window.activeFocusItem : null
    }
    property real focusedTop: 0
    /// How many frames still scroll to the section: it has its place only after the first, and the island may grow with
    /// the next.
    property int framesToReveal: 0
    property string shownTab
    property real keptTop: 0 ///< where the user left the settings; 0 once another place is asked for

    function showTab() {
        if (shownTab === tab)
            return
        shownTab = tab
        keptTop = 0
        scrollTo(0)
        pane.setSource(panes[tab], {frame})
        reveal()
    }

    function reveal() {
        framesToReveal = frame.revealedAnchor === "" && keptTop === 0 ? 0 : 2
        Window.window?.update()
    }

    function itemNamed(name: string, item: Item): Item {
        let found = item.objectName === name ? item : null
        for (let index = 0; !found && index < item.children.length; ++index)
            found = itemNamed(name, item.children[index])
        return found
    }

    function scrollTo(top: real) {
        cancelFlick()
        contentY = Math.round(Math.max(0, Math.min(top, contentHeight - height)))
    }

    function topOf(item: Item): real {
        return item.mapToItem(contentItem, 0, 0).y
    }

    function showFocusedItem() {
        const top = topOf(focusedItem)
        scrollTo(Math.min(top - 24, Math.max(contentY, top + focusedItem.height + 24 - height)))
    }

    /// Keeps the control that the user has just pressed under the pointer, even if the press shows or hides something
    /// above.
    function holdFocusedItem() {
        const formerTop = focusedTop
        focusedTop = topOf(focusedItem)
        if (focusedTop !== formerTop && formerTop > contentY - focusedItem.height && formerTop < contentY + height)
            scrollTo(contentY + focusedTop - formerTop)
    }

    objectName: "settingsScroll"
    contentHeight: pane.height + 14
    interactive: contentHeight > height
    clip: true
    pixelAligned: true
    boundsBehavior: Flickable.StopAtBounds
    T.ScrollBar.vertical: IslandScrollBar { rightPadding: 0; implicitWidth: 6 }
    Component.onCompleted: {
        showTab()
        keptTop = SettingsUIState.scrolled
        reveal()
    }
    Component.onDestruction: SettingsUIState.scrolled = contentY
    onTabChanged: showTab()
    onHeightChanged: frame.viewportHeight = height
    onMovementEnded: turning.restart()
    onContentHeightChanged: if (focusedItem) holdFocusedItem()
    onFocusedItemChanged: {
        if (!focusedItem)
            return
        focusedTop = topOf(focusedItem)
        const reason = (focusedItem as T.Control)?.focusReason ?? (focusedItem as T.TextField)?.focusReason
                     ?? (focusedItem as T.TextArea)?.focusReason
        if (reason === Qt.TabFocusReason || reason === Qt.BacktabFocusReason)
            showFocusedItem()
    }

    Connections {
        function onRevealRequested() {
            view.keptTop = 0
            view.reveal()
        }

        target: view.frame
    }

    Connections {
        function onAfterAnimating() {
            const section = view.itemNamed(view.frame.revealedAnchor, pane)
            if (view.keptTop > 0)
                view.scrollTo(view.keptTop)
            else if (section)
                view.scrollTo(view.topOf(section))
            if (--view.framesToReveal > 0)
                view.Window.window.update()
        }

        target: view.Window.window
        enabled: view.framesToReveal > 0
    }

    // A field may have got the focus while it was out of sight.
    Connections {
        function onTextEdited() { view.showFocusedItem() }

        target: view.focusedItem as TextInput
    }

    EvenWheel {
        id: wheel

        view: view
    }

    MouseArea {
        anchors.fill: parent
        onClicked: forceActiveFocus()
    }

    Loader {
        id: pane

        x: 14
        width: view.width - 24
    }

    // A list that comes under the pointer would catch the rest of the scroll.
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.NoButton
        enabled: turning.running
        onWheel: event => wheel.turn(event.angleDelta.y)

        Timer {
            id: turning

            interval: 400
        }
    }
}
