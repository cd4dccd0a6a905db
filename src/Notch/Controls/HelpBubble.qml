import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// The bubble that a `HelpTip` shows.
T.ToolTip {
    id: bubble

    /// The middle of the bubble's top, in the parent's coordinates.
    property point under
    readonly property var offScreen: HelpTips.marginsOffScreen(parent)
    readonly property real widestText: offScreen.left + offScreen.right > 0 ? 190 : 320 * Typography.scale
    /// Measures the text on one line: a text that wraps adds up the width of all its lines.
    readonly property IslandText ruler: IslandText {
        text: bubble.text
        size: 10.5
        elide: Text.ElideNone
    }

    x: Math.round(under.x - width / 2)
    y: Math.round(under.y + 6)
    implicitWidth: Math.ceil(Math.min(ruler.implicitWidth, widestText)) + leftPadding + rightPadding
    implicitHeight: Math.ceil(contentItem.implicitHeight) + topPadding + bottomPadding
    horizontalPadding: 8
    verticalPadding: 5
    leftMargin: 6 + offScreen.left
    topMargin: 6 + offScreen.top
    rightMargin: 6 + offScreen.right
    bottomMargin: 6 + offScreen.bottom
    enabled: false
    closePolicy: T.Popup.NoAutoClose

    contentItem: IslandText {
        objectName: "help"
        text: bubble.text
        size: bubble.ruler.size
        wrapMode: Text.Wrap
        maximumLineCount: 12
    }

    background: PopoverBackground {
        radius: 6
        takesInput: false
        onDismissed: bubble.close()
    }
}
