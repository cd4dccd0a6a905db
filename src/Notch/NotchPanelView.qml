import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// The island in its panel. It is laid out whole, and shown as far down as the panel has grown.
Item {
    id: view

    required property IslandPanelPresentation presentation
    required property bool hasNotch
    required property real notchHeight
    required property real notchW

    // At the start the bare outline is on screen first, then the orb, then comes what only the open island shows.
    property bool showsOrb: true
    property bool isComplete: true
    /// Body and title row are drawn out of sight, so that the first opening is quick.
    property bool isWarmingUp: false

    readonly property bool expanded: presentation.expanded
    readonly property real expandedWidth: Math.min(IslandLayout.expandedWidth(notchW), width)
    readonly property real reveal: withinPanel(presentation.revealHeight(height, presentation.toContentHeight))
    /// Kept while the island is collapsed, so that its lists need no new layout when it opens again.
    property real mainIslandHeight: IslandLayout.mainIslandHeight(notchW, notchHeight)

    /// Limits a height to what the panel shows during its present motion. A binding that calls this follows the panel's
    /// heights.
    function withinPanel(contentHeight: real): real {
        return Math.min(contentHeight, Math.max(presentation.fromContentHeight, presentation.toContentHeight))
    }

    function layOut() {
        // While the island closes, the body keeps its height.
        if (presentation.expanded && App.island.surface === IslandState.IslandSurface.Expanded)
            mainIslandHeight = withinPanel(IslandLayout.mainIslandHeight(notchW, notchHeight))
    }

    Component.onCompleted: layOut()
    onExpandedChanged: {
        if (expanded)
            isComplete = true
        else // a hidden control would keep the focus, and show its ring and help at the next opening
            forceActiveFocus()
    }

    // Takes keys that no control wants, and hands letters to the message field.
    focus: true
    Keys.onPressed: event => {
        const isPaste = event.matches(StandardKey.Paste)
        const isLetter = event.text >= " " && event.key !== Qt.Key_Delete
                         && !(event.modifiers & (Qt.ControlModifier | Qt.AltModifier | Qt.MetaModifier))
        event.accepted = expanded && !App.island.showSettings && (isPaste || isLetter)
        if (event.accepted && isPaste)
            ChatFeed.pastedOn()
        else if (event.accepted)
            ChatFeed.writtenOn(event.text)
    }

    // An input method composes only in a field, so the message field gets the focus before the letter.
    Connections {
        function onLetterComes() {
            let item = view.Window.active ? view.Window.activeFocusItem : null
            while (item && item !== view) // stays null in a menu, which takes the letter itself
                item = item.parent
            if (item && view.expanded && !App.island.showSettings)
                ChatFeed.writtenOn("")
        }

        target: ChatFeed
    }

    // The panel gathers changes of the island's height, and so the island is laid out when the panel's heights change.
    Connections {
        function onHeightsChanged() { view.layOut() }
        function onExpandedChanged() { view.layOut() }

        target: view.presentation
    }

    // Makes the overlay early: it passes presses on only to event filters of the window that are younger than itself.
    readonly property Item popups: T.Overlay.overlay

    FocusKeeper { area: island }
    Announcer {}

    Shortcut {
        id: settingsKeys

        property Item former // the item that had the focus before the settings

        sequence: "Ctrl+,"
        context: Qt.ApplicationShortcut
        onActivated: {
            if (App.island.showSettings) {
                App.island.closeSettings()
            } else {
                former = view.Window.activeFocusItem
                App.island.openSettings();
                (body.item as ExpandedBodyStack).settingsPage.forceActiveFocus(Qt.TabFocusReason)
            }
        }
    }

    Connections {
        function onSettingsClosed() {
            const former = settingsKeys.former
            settingsKeys.former = null
            if (former?.visible)
                former.forceActiveFocus(Qt.TabFocusReason)
        }

        target: App.island
    }

    Item {
        id: island

        readonly property bool isStrip: !view.expanded && view.reveal < view.notchHeight

        objectName: "island"
        x: Math.round((view.width - width) / 2)
        width: Math.round(view.expanded ? view.expandedWidth : IslandLayout.collapsedWidth(view.notchW))
        height: view.reveal

        // While collapsed, and from when it begins to close, the window watches the pointer.
        HoverHandler {
            onHoveredChanged: if (view.expanded && App.island.surface === IslandState.IslandSurface.Expanded)
                App.island.setHovering(hovered)
        }

        IslandBackdrop {
            anchors.fill: parent
            expanded: view.expanded
            notchHeight: view.notchHeight
            isStrip: island.isStrip
        }

        CompactBar {
            x: 6
            width: parent.width - 12
            height: view.notchHeight
            collapsedHeight: view.reveal
            isStrip: island.isStrip
            expanded: view.expanded
            showsOrb: view.showsOrb
            isComplete: view.isComplete
            isWarmingUp: view.isWarmingUp
            leastBandWidth: view.notchW * (view.hasNotch ? 0.85 : 0.5)
        }

        // Ends a little above the island's edge, so that nothing reaches out of the round corners while it grows.
        Item {
            y: view.notchHeight
            width: Math.round(view.expandedWidth)
            height: Math.max(0, view.reveal - y - 5)
            visible: view.expanded || view.isWarmingUp
            clip: true

            Loader {
                active: view.isWarmingUp
                sourceComponent: UsualGlyphs {}
            }

            DashedDivider {
                x: 12
                y: 4
                width: parent.width - 24
            }

            LatePart {
                id: body

                source: Qt.resolvedUrl("Panel/ExpandedBodyStack.qml")
                isWanted: view.isComplete
                x: 10
                y: 9
                width: parent.width - 20
                height: Math.max(0, view.mainIslandHeight - view.notchHeight - y - 8)
            }

            // Keeps the pointer from the body while the island closes. Disabling the body would dim it.
            MouseArea {
                anchors.fill: parent
                visible: App.island.surface !== IslandState.IslandSurface.Expanded
                acceptedButtons: Qt.AllButtons
                hoverEnabled: true
                onWheel: wheel => wheel.accepted = true
            }
        }
    }
}
