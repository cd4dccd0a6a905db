import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Exactly what would be pasted or run: what does not fit can be scrolled.
Item {
    id: preview

    required property string text
    required property string cardID ///< the text of one card may count seconds, and stays where it was scrolled to
    property string name: "Text to paste"
    property real highest: 160
    property real textScale: Typography.scale

    readonly property real lineHeight: words.implicitHeight / Math.max(1, words.lineCount)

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
