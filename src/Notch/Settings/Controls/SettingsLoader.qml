import QtQuick

/// Its one child exists only while this is `active`, and so starts no work before.
Loader {
    default property Component content

    width: parent?.width ?? 0
    visible: active
    sourceComponent: content
}
