import QtQuick

/// Scrolls so that a message's words stay in place when a digest is put above them.
Timer {
    required property Item message
    required property string digest
    required property var view ///< a Flickable with `followsEnd`

    readonly property real messageHeight: message.height
    property real knownHeight: 0

    interval: 250 // enough time for the digest to be laid out
    onDigestChanged: if (knownHeight > 0) restart()
    onMessageHeightChanged: {
        const growth = messageHeight - knownHeight
        knownHeight = messageHeight
        if (running && !view.followsEnd && message.y < view.contentY + view.height / 2)
            view.contentY += growth
    }
}
