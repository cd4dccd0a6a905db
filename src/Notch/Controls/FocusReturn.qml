import QtQuick
import Brillhaven

/// Gives the keys back to what had them before its `target`, a popup, opened. Qt leaves them with the bare window, where
/// Tab starts from the top.
Connections {
    required property Item owner ///< any item of that window
    property Item former
    property bool hadRing: false

    function onAboutToShow() {
        former = owner.Window.activeFocusItem
        hadRing = (former as PlainButton)?.visualFocus ?? false
    }

    function onClosed() {
        if (former?.visible && owner.Window.activeFocusItem === owner.Window.contentItem)
            former.forceActiveFocus(hadRing ? Qt.TabFocusReason : Qt.PopupFocusReason)
    }
}
