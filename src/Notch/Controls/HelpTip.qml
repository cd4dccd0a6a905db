import QtQuick
import Brillhaven

/// Shows `text` near its parent after the pointer, or the keyboard's focus, has rested there.
HoverHandler {
    id: tip

    property string text
    property bool hasKeys: false
    property bool isSuppressed: false
    /// Whether the bubble may open at the pointer. Otherwise it stands below the parent.
    property bool mayFollowPointer: true
    /// Whether the bubble opens where it covers least, and never the parent.
    property bool standsBeside: false

    readonly property bool isWanted: text !== "" && (hovered || hasKeys) && !isSuppressed && (parent?.visible ?? false)
    readonly property bool isShown: isWanted && HelpTips.explained === parent
    readonly property Component bubbleComponent: HelpBubble {}
    property HelpBubble bubble

    function show() {
        const followsPointer = mayFollowPointer && hovered && (parent.width > 120 || parent.height > 40)
        bubble = bubbleComponent.createObject(parent, {
            text: Qt.binding(() => tip.text),
            under: followsPointer ? Qt.point(point.position.x, point.position.y + 14)
                                  : Qt.point(parent.width / 2, parent.height)
        })
        if (!hovered || standsBeside) {
            const top = HelpTips.placeFor(Qt.size(bubble.implicitWidth, bubble.implicitHeight), parent)
            bubble.under = Qt.point(top.x, top.y - 6)
        }
        bubble.open()
    }

    onIsWantedChanged: isWanted ? HelpTips.request(parent) : HelpTips.withdraw(parent)
    onIsShownChanged: isShown ? show() : bubble?.destroy()
}
