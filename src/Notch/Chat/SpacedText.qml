import QtQuick
import Brillhaven

/// Text with air between its lines.
SelectableText {
    property real lineSpacing: 2.5

    size: 11.5
    weight: Font.Medium
    horizontalAlignment: Text.AlignLeft
    bottomPadding: -lineSpacing

    onTextChanged: TextFitting.spaceLines(textDocument, lineSpacing)
    Component.onCompleted: TextFitting.spaceLines(textDocument, lineSpacing)
}
