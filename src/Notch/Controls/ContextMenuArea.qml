import QtQuick
import Brillhaven

/// Opens a menu on a right click into its parent, or by the menu key while that has the focus. The menu exists only
/// while it is open, which keeps long lists cheap: `ContextMenuArea { menu: ContextMenu { … } }`.
MouseArea {
    id: area

    required property Component menu

    function open(x: int, y: int) {
        const opened = menu.createObject(area, {x, y}) as ContextMenu
        opened.closed.connect(opened.destroy)
        opened.open()
    }

    anchors.fill: parent
    acceptedButtons: Qt.RightButton
    onClicked: click => open(click.x, click.y)

    Shortcut {
        sequences: ["Menu", "Shift+F10"]
        enabled: area.enabled && area.parent.activeFocus
        onActivated: area.open(area.width / 2, area.height / 2)
    }
}
