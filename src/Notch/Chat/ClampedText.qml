import QtQuick
import Brillhaven

/// At most two selectable lines of `fullText`.
SelectableText {
    required property string fullText

    visible: fullText !== ""
    text: TextFitting.elided(fullText, font, width, 2)
    horizontalAlignment: Text.AlignLeft
    Accessible.name: fullText
}
