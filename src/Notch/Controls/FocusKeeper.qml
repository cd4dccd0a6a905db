import QtQuick

/// Moves the keys on when the control that has them is hidden, as an answered card's. Qt leaves them there.
Timer {
    required property Item area
    readonly property Item holder: area.Window.activeFocusItem

    interval: 50 // a row that changes its place is hidden for a moment
    running: area.visible && holder !== null && !holder.visible
    onTriggered: holder.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
}
