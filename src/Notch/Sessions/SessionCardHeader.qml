import QtQuick
import Brillhaven

/// The first row of a card. If room is short, the branch shrinks to a third of it, then the title shrinks.
Item {
    id: header

    required property sessionCard card

    readonly property bool isSubagent: card.session.isSubagent
    readonly property bool isCut: title.truncated || branch.truncated
    readonly property string cutBranch: branch.truncated ? branch.text : ""
    readonly property real nameRoom: width - title.x - facts.width - 10
    readonly property color sourceColor: {
        switch (card.sourceColor) {
        case AgentColors.Blue: return IslandPalette.blue
        case AgentColors.Lavender: return IslandPalette.violet
        case AgentColors.Tan: return IslandPalette.peach
        case AgentColors.Amber: return IslandPalette.amber
        default: return IslandPalette.green
        }
    }

    // A fixed height, since the title's own grows with an emoji or another script.
    implicitHeight: Math.ceil(16 * Typography.scale)

    Row {
        id: marks

        height: header.height
        spacing: 6

        Symbol {
            height: header.height
            visible: header.card.editing
            name: !header.card.editing ? "" : header.card.selected ? "checkmark.circle.fill" : "circle"
            size: 12
            color: header.card.selected ? IslandPalette.green : IslandPalette.cardFaintInk
        }
        Symbol {
            height: header.height
            visible: header.isSubagent
            name: header.isSubagent ? "arrow.turn.down.right" : ""
            color: IslandPalette.violet
        }
        SessionStatusDot {
            anchors.verticalCenter: parent.verticalCenter
            size: header.isSubagent ? 6 : 7
            activity: header.card.activity
        }
    }

    SessionLabel {
        id: title

        objectName: "title"
        x: marks.width + 6
        width: Math.min(Math.ceil(implicitWidth),
                        header.nameRoom - (branch.text ? Math.min(branch.implicitWidth, header.nameRoom / 3) + 6 : 0))
        anchors.baseline: parent.top
        anchors.baselineOffset: Math.round(header.height / 2 + 0.36 * font.pixelSize)
        text: header.card.title
        size: header.isSubagent ? 12 : 13
        weight: Font.DemiBold
        color: header.card.emphasized ? IslandPalette.ink : IslandPalette.cardInk
    }

    SessionLabel {
        id: branch

        x: Math.round(title.x + title.width + 6)
        width: header.nameRoom - title.width - 5
        anchors.baseline: title.baseline
        text: header.isSubagent ? "" : header.card.session.gitBranch
        size: 9
        monospaced: true
        color: IslandPalette.cardFaintInk
    }

    Row {
        id: facts

        anchors.right: parent.right
        height: header.height
        spacing: 6

        SessionTag {
            anchors.verticalCenter: parent.verticalCenter
            visible: header.card.stale
            text: "SAVED"
            compact: true
            color: IslandPalette.blue
        }
        SessionTag {
            anchors.verticalCenter: parent.verticalCenter
            visible: header.card.waitingForUser
            text: "NEEDS INPUT"
            compact: true
            color: IslandPalette.amber
        }
        SessionTag {
            anchors.verticalCenter: parent.verticalCenter
            text: header.card.session.sourceLabel.toUpperCase()
            color: header.sourceColor
        }
        IslandText {
            anchors.verticalCenter: parent.verticalCenter
            // Room for three letters, so that the tags of all cards end in one line.
            width: Math.ceil(Math.max(implicitWidth, 1.8 * font.pixelSize))
            horizontalAlignment: Text.AlignRight
            text: header.card.age
            size: 9
            monospaced: true
            color: IslandPalette.cardFaintInk
        }
    }
}
