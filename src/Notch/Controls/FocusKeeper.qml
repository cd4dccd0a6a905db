import QtQuick

/// Moves the focus on when its control is hidden, such as a card that was answered. Qt leaves it there.
Timer {
    required property Item area
    readonly property Item holder: area.Window.activeFocusItem

    interval: 50 // milliseconds, since a row that changes its place is hidden for a moment
    running: area.visible && holder !== null && !holder.visible
    onTriggered: holder.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
}
