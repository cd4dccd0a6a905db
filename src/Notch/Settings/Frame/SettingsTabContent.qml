import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Scrolls the pane of the chosen tab. A pane is read and made when its tab is chosen, and ends when it is left.
Flickable {
    id: view

    required property SettingsFrame frame

    readonly property var panes: ({
        voice: "../Panes/VoicePane.qml",
        type: "../Panes/TypePane.qml",
        brain: "../Panes/BrainPane.qml",
        companion: "../Panes/CompanionPane.qml",
        general: "../Panes/GeneralPane.qml",
        advanced: "../Panes/AdvancedPane.qml"
    })
    readonly property string tab: frame.tab
    readonly property Item focusedItem: Window.activeFocusItem
    /// A section has its place only once a frame was laid out, and the island may grow with the next one.
    property int framesToReveal: 0
    property string shownTab

    function showTab() {
        if (shownTab === tab)
            return
        shownTab = tab
        scrollTo(0)
        pane.setSource(panes[tab], {frame})
        reveal()
    }

    function reveal() {
        framesToReveal = frame.revealedAnchor === "" ? 0 : 2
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

    function bringIntoView(item: Item) {
        let ancestor = item
        while (ancestor && ancestor !== pane)
            ancestor = ancestor.parent
        if (!ancestor)
            return
        const top = item.mapToItem(contentItem, 0, 0).y
        scrollTo(Math.min(top - 24, Math.max(contentY, top + item.height + 24 - height)))
    }

    objectName: "settingsScroll"
    contentHeight: pane.height + 14
    interactive: contentHeight > height
    clip: true
    pixelAligned: true
    boundsBehavior: Flickable.StopAtBounds
    T.ScrollBar.vertical: IslandScrollBar { rightPadding: 0; implicitWidth: 6 }
    Component.onCompleted: showTab()
    onTabChanged: showTab()
    onHeightChanged: frame.viewportHeight = height
    onFocusedItemChanged: {
        const reason = (focusedItem as T.Control)?.focusReason ?? (focusedItem as T.TextField)?.focusReason
                     ?? (focusedItem as T.TextArea)?.focusReason
        if (reason === Qt.TabFocusReason || reason === Qt.BacktabFocusReason)
            bringIntoView(focusedItem)
    }

    Connections {
        function onRevealRequested() { view.reveal() }

        target: view.frame
    }

    Connections {
        function onAfterAnimating() {
            const section = view.itemNamed(view.frame.revealedAnchor, pane)
            if (section)
                view.scrollTo(section.mapToItem(view.contentItem, 0, 0).y)
            if (--view.framesToReveal > 0)
                view.Window.window.update()
        }

        target: view.Window.window
        enabled: view.framesToReveal > 0
    }

    // A field may have got the keys while it was out of sight.
    Connections {
        function onTextEdited() { view.bringIntoView(view.focusedItem) }

        target: view.focusedItem as TextInput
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
}
