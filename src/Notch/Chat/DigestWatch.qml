import QtQuick

/// Tells by how much a message has grown when a digest came to stand above its words, so that they can stay in place.
Timer {
    required property string digest
    required property real messageHeight
    property real knownHeight: 0

    signal pushedDown(distance: real)

    interval: 250 // until it is laid out
    onDigestChanged: if (knownHeight > 0) restart()
    onMessageHeightChanged: {
        const growth = messageHeight - knownHeight
        knownHeight = messageHeight
        if (running)
            pushedDown(growth)
    }
}
