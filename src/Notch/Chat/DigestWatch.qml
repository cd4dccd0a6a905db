import QtQuick

/// When a digest comes to stand above a message's words, they stay where they are read.
Timer {
    required property Item message
    required property string digest
    required property var view ///< a Flickable that may follow its end

    readonly property real messageHeight: message.height
    property real knownHeight: 0

    interval: 250 // until it is laid out
    onDigestChanged: if (knownHeight > 0) restart()
    onMessageHeightChanged: {
        const growth = messageHeight - knownHeight
        knownHeight = messageHeight
        if (running && !view.followsEnd && message.y < view.contentY + view.height / 2)
            view.contentY += growth
    }
}
