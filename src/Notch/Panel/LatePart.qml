import QtQuick

/// Makes its item, and reads the item's files, only when it is wanted. Unlike a `Loader` it is no focus scope, so the
/// Tab key goes through the whole island as if the item had always been there.
Item {
    id: part

    required property url source
    required property bool isWanted
    property Item item: null

    function make() {
        if (isWanted && !item)
            item = Qt.createComponent(source).createObject(part, {"anchors.fill": part})
    }

    implicitWidth: item?.implicitWidth ?? 0
    implicitHeight: item?.implicitHeight ?? 0
    onIsWantedChanged: make()
    Component.onCompleted: make()
}
