import QtQuick
import Brillhaven

/// Text as wide as its parent, on as many lines as it needs. It takes no room while it is empty.
SetupText {
    /// Whether a screen reader tells each new text.
    property bool isNews: false

    width: parent?.width ?? 0
    visible: text !== ""
    color: SetupPalette.textSecondary
    wrapMode: Text.Wrap
    elide: Text.ElideNone
    onTextChanged: news => {
        if (isNews)
            Announcements.say(news)
    }
}
