import QtQuick
import Brillhaven

/// What the user or the system said, with air between its lines.
SelectableText {
    property real lineSpacing: 2.5

    size: 11.5
    weight: Font.Medium
    horizontalAlignment: Text.AlignLeft
    bottomPadding: -lineSpacing

    onTextChanged: TextFitting.spaceLines(textDocument, lineSpacing)
    Component.onCompleted: TextFitting.spaceLines(textDocument, lineSpacing)
}
