import QtQuick
import Brillhaven

/// Something that the user or the agent said.
SessionLabel {
    id: line

    required property sessionChatMessage message
    required property bool emphasized

    leftPadding: Math.round(marker.implicitWidth) + 6
    text: message.text
    color: emphasized ? IslandPalette.cardInk : IslandPalette.cardFaintInk
    wrapMode: Text.Wrap
    maximumLineCount: 2

    IslandText {
        id: marker

        y: Math.round(line.baselineOffset - baselineOffset)
        text: line.message.isUser ? "›" : "·"
        weight: Font.Bold
        monospaced: true
        color: Qt.alpha(line.message.isUser ? IslandPalette.green : IslandPalette.peach, line.emphasized ? 0.85 : 0.45)
        Accessible.ignored: true
    }
}
