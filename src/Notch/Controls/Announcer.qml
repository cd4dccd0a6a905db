import QtQuick
import Brillhaven

/// Has a screen reader say the `Announcements`. One is enough for all windows. Orca reads a notification when it appears.
Item {
    id: announcer

    objectName: "announcer"
    width: 1 // an item without a size would count as hidden
    height: 1
    visible: false
    Accessible.role: Accessible.Notification
    Accessible.name: Announcements.latest

    Connections {
        target: Announcements

        function onAnnounced() {
            announcer.visible = false
            announcer.visible = true
        }
    }
}
