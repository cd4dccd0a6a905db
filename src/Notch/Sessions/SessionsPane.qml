import QtQuick
import Brillhaven

/// The list of sessions. While it is edited, its toolbar stays above it.
Item {
    id: pane

    readonly property alias filteredSessionCount: feed.filteredSessionCount

    SessionEditToolbar {
        id: toolbar

        x: 6
        width: parent.width - 12
        visible: App.sessions.sessionListEditing
        selection: feed.selection
        onSelectAll: App.sessions.selectAllVisibleSessions()
        onHideSelected: App.sessions.hideSelectedSessions()
    }

    SessionFeed {
        id: feed

        objectName: "sessionFeed"
        y: toolbar.visible ? toolbar.height + 6 : 0
        width: parent.width
        height: Math.max(0, parent.height - y)
    }
}
