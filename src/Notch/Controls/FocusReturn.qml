import QtQuick
import Brillhaven

/// When its `target`, a popup, closes, gives the focus back to the item that had it before. Qt leaves it with the bare
/// window, where Tab starts from the top.
Connections {
    required property Item owner ///< any item of the same window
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
