pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// One row of the feed. It makes the view for the row's kind, places it and connects it to the state.
FocusScope {
    id: row

    required property sessionFeedRow item
    property Item view
    /// In the list's view, before the rows last changed.
    property real formerPlace: NaN
    readonly property Component viewComponent: {
        switch (item.kind) {
        case SessionFeedRows.RunPanel: return runPanel
        case SessionFeedRows.EmptyLine: return emptyLine
        case SessionFeedRows.Heading: return heading
        case SessionFeedRows.Card: return codingSessionCard
        case SessionFeedRows.Chip: return subagents
        case SessionFeedRows.Workspace: return workspace
        case SessionFeedRows.WorkspaceHeading: return workspaceHeading
        case SessionFeedRows.Fold: return foldStack
        case SessionFeedRows.Hidden: return hiddenStrip
        default: return loadMore
        }
    }

    signal toggleStack(string stackId)

    /// Ignores clicks for a moment: one would resume this agent, though it was aimed at the card that stood here before.
    function settle() {
        settling.restart()
    }

    height: view ? view.y + Math.ceil(view.height) + item.gapBelow : 0
    opacity: item.opacity
    Component.onCompleted: view = viewComponent.createObject(row) as Item

    Timer {
        id: settling

        interval: 500
    }
    MouseArea {
        objectName: "settling"
        anchors.fill: parent
        z: 1
        enabled: settling.running
    }

    Component {
        id: runPanel

        OrchestratorRunPanel {
            width: row.width
        }
    }
    Component {
        id: emptyLine

        IslandText {
            objectName: "emptyLine"
            width: row.width
            padding: 10
            leftPadding: 14
            rightPadding: 14
            text: row.item.content
            color: IslandPalette.cardSecondaryInk
        }
    }
    Component {
        id: heading

        SessionLabel {
            x: 10
            y: 2
            width: row.width - 20
            text: row.item.content
            size: 10
            weight: Font.DemiBold
            monospaced: true
            color: IslandPalette.cardFaintInk
            Accessible.role: Accessible.Heading
        }
    }
    Component {
        id: codingSessionCard

        CodingSessionCard {
            objectName: "card:" + card.session.id
            x: isSubagent ? 12 : 4
            width: row.width - x - 4
            card: row.item.content
            renameDraft: card.renaming ? App.sessions.sessionRenameDraft : ""
            onClicked: card.editing ? toggleSelect() : App.sessions.activateSessionCard(card.session)
            onToggleSelect: App.sessions.toggleSessionListSelection(card.session.id)
            onHide: App.sessions.hideSessions([card.session.id])
            onHideProject: App.sessions.hideSessionProject(card.session)
            onBeginRename: App.sessions.beginSessionRename(card.session)
            onEditRename: text => App.sessions.sessionRenameDraft = text
            onCommitRename: App.sessions.commitSessionRename()
            onCancelRename: App.sessions.clearRename()
        }
    }
    Component {
        id: subagents

        CollapsedSubagentsChip {
            objectName: "chip:" + chip.stackId
            x: chip.hasParent ? 12 : 4
            width: row.width - x - 4
            chip: row.item.content
            onClicked: row.toggleStack(chip.stackId)
        }
    }
    Component {
        id: workspace

        VelmoraBotStackHeader {
            objectName: "workspace"
            x: 4
            width: row.width - 8
            header: row.item.content
            onClicked: row.toggleStack(header.stackId)
        }
    }
    Component {
        id: workspaceHeading

        IslandText {
            x: 12
            y: 4
            width: row.width - 24
            text: row.item.content
            size: 10
            weight: Font.DemiBold
            color: IslandPalette.cardFaintInk
            Accessible.role: Accessible.Heading
        }
    }
    Component {
        id: foldStack

        TextButton {
            readonly property foldButton fold: row.item.content

            objectName: "fold:" + fold.stackId
            x: (fold.hasParent ? 20 : 12) - horizontalPadding
            horizontalPadding: 4
            verticalPadding: 3
            spacing: 5
            text: fold.title
            help: "Fold these cards away"
            symbol: fold.symbol
            symbolSize: 8
            weight: Font.Medium
            color: IslandPalette.cardFaintInk
            onClicked: row.toggleStack(fold.stackId)
        }
    }
    Component {
        id: hiddenStrip

        HiddenSessionsStrip {
            x: 6
            y: 4
            width: row.width - 12
            hidden: row.item.content
            onUnhide: id => App.sessions.unhideSessions([id])
            onUnhideAll: App.sessions.unhideAllSessions()
        }
    }
    Component {
        id: loadMore

        SessionHistoryLoadMoreButton {
            objectName: "loadMore"
            x: 8
            y: 4
            width: row.width - 16
            history: row.item.content
            onClicked: App.sessions.loadMoreSessionHistory()
        }
    }
}
