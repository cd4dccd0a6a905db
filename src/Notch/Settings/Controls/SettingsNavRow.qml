import QtQuick
import Brillhaven

/// A title and its detail, with a word to click at the end.
Item {
    id: row

    required property string title
    property string detail
    required property string actionTitle

    signal activated

    width: parent?.width ?? 0
    height: Math.max(caption.height, button.height)

    SettingsCaption {
        id: caption

        anchors.verticalCenter: parent.verticalCenter
        width: button.x - 20
        title: row.title
        detail: row.detail
    }

    SettingsTextButton {
        id: button

        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        text: row.actionTitle
        size: 11
        Accessible.name: row.actionTitle + ": " + row.title
        onClicked: row.activated()
    }
}
