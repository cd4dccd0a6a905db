import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Floats below the item it is declared in, also beyond the island. Escape or a press elsewhere closes it.
T.Popup {
    id: popover

    // A property rather than content, which a popover may replace.
    readonly property FocusReturn focusReturn: FocusReturn {
        target: popover
        owner: popover.parent
    }

    x: Math.round((parent.width - width) / 2)
    y: parent.height + 8
    implicitWidth: Math.ceil(contentWidth + leftPadding + rightPadding)
    implicitHeight: Math.ceil(contentHeight + topPadding + bottomPadding)
    padding: 12
    margins: 8
    focus: true
    // A press on the parent, the button that has opened this, is left to that button.
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutsideParent

    background: PopoverBackground {
        radius: 12
        onDismissed: popover.close()
    }

    enter: Transition {
        Motion { property: "opacity"; from: 0; to: 1; time: 100 }
    }
}
