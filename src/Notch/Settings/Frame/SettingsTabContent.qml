import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Scrolls the pane of the chosen tab. A pane is read and made when its tab is chosen, and ends when it is left.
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
    /// None while the keys are outside the pane.
    readonly property Item focusedItem: {
        let ancestor = Window.activeFocusItem
        while (ancestor && ancestor !== pane)
            ancestor = ancestor.parent
        return ancestor ? Window.activeFocusItem : null
    }
    property real focusedTop: 0
    /// A section has its place only once a frame was laid out, and the island may grow with the next one.
    property int framesToReveal: 0
    property string shownTab
    property real keptTop: 0 ///< where the user left the settings, until he wants another place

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

    /// What the user has just pressed stays under the pointer, also if that makes something above it come or go.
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

    // A field may have got the keys while it was out of sight.
    Connections {
        function onTextEdited() { view.showFocusedItem() }

        target: view.focusedItem as TextInput
    }

    MouseArea {
        anchors.fill: parent
        onClicked: forceActiveFocus()
        // Left to itself, the view gathers speed, and three notches carry it past whole cards.
        onWheel: wheel => view.scrollTo(view.contentY - 0.6 * wheel.angleDelta.y)
    }

    Loader {
        id: pane

        x: 14
        width: view.width - 24
    }
}
