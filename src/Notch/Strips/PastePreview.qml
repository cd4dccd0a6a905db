import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// The exact text that would be pasted or run. It scrolls if it doesn't fit.
Item {
    id: preview

    required property string text
    /// Only a new card scrolls back to the top: the text of a card may change each second.
    required property string cardID
    property string name: "Text to paste"
    property real highest: 160
    property real textScale: Typography.scale

    readonly property real lineHeight: words.implicitHeight / Math.max(1, words.lineCount)
    readonly property bool hasMore: area.interactive && !area.atYEnd

    // No line is cut in half.
    implicitHeight: Math.min(words.implicitHeight, Math.max(1, Math.floor(highest / lineHeight)) * lineHeight)
    activeFocusOnTab: true
    Accessible.role: Accessible.Pane
    Accessible.name: preview.name
    Keys.onUpPressed: bar.decrease()
    Keys.onDownPressed: bar.increase()
    onCardIDChanged: area.contentY = 0

    Flickable {
        id: area

        anchors.fill: parent
        contentHeight: words.implicitHeight
        interactive: contentHeight > height
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        T.ScrollBar.vertical: IslandScrollBar {
            id: bar

            stepSize: size / 4
        }

        SelectableText {
            id: words

            width: area.width - bar.width
            text: preview.text
            size: 10
            textScale: preview.textScale
            color: IslandPalette.primaryInk
        }
    }

    FocusRing {
        visible: preview.activeFocus
        innerRadius: 2
    }
}
