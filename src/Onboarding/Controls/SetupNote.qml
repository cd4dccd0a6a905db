import QtQuick
import Brillhaven

/// Text as wide as its parent, on as many lines as it needs. An empty one takes no room.
SetupText {
    /// Told to those who can't see it appear.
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
