import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Exactly what would be pasted.
Item {
    id: preview

    required property string text

    implicitHeight: Math.min(words.implicitHeight, 160)
    activeFocusOnTab: true
    Accessible.role: Accessible.Pane
    Accessible.name: "Text to paste"
    Keys.onUpPressed: bar.decrease()
    Keys.onDownPressed: bar.increase()
    onTextChanged: area.contentY = 0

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
            size: 9
            color: IslandPalette.primaryInk
        }
    }

    FocusRing {
        visible: preview.activeFocus
        innerRadius: 2
    }
}
