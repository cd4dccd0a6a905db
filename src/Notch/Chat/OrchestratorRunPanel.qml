pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The agent's run that the island presents, and its steps. Without a run it is hidden and has no height.
Item {
    id: panel

    readonly property var presented: App.delegation.sessionTracker
    /// The last `presented`, which is shown until the panel has closed.
    property var run
    readonly property bool isLive: (run?.runningCount ?? 0) > 0
    property real openness: 0

    function trackerDot(status: int): color {
        // qmllint disable unqualified
        switch (status) {
        case SessionTrackerNode.NodeStatus.Running:
        case SessionTrackerNode.NodeStatus.Processing:
            return IslandPalette.green
        case SessionTrackerNode.NodeStatus.Error:
            return IslandPalette.red
        default:
            return IslandPalette.faintInk
        }
        // qmllint enable unqualified
    }

    implicitHeight: Math.round(card.height * openness)
    visible: openness > 0
    opacity: openness
    clip: closing.running

    onPresentedChanged: {
        closing.running = !presented
        if (presented) {
            run = presented
            openness = 1
        }
    }

    NotchCloseAnimation {
        id: closing

        target: panel
        property: "openness"
        to: 0
    }

    ChatCard {
        id: card

        width: panel.width
        spacing: 6
        fill: Qt.alpha(IslandPalette.violet, 0.12)
        borderColor: Qt.alpha(IslandPalette.violet, 0.35)
        Accessible.name: title.text

        RowLayout {
            width: card.contentWidth
            spacing: 6

            StatusDot {
                size: 7
                color: panel.isLive ? IslandPalette.green : IslandPalette.faintInk
            }

            IslandText {
                id: title

                objectName: "runTitle"
                Layout.fillWidth: true
                text: App.companion.companionName + (panel.isLive ? " run · live" : " run · activity")
                weight: Font.Bold
            }

            NotchIconButton {
                objectName: "dismissRun"
                systemName: "xmark"
                size: 9
                diameter: 18
                color: IslandPalette.cardFaintInk
                fill: "transparent"
                help: "Dismiss run activity"
                onClicked: App.delegation.dismissSessionTracker()
            }
        }

        IslandText {
            width: card.contentWidth
            text: panel.run?.project ?? ""
            color: IslandPalette.violet
            horizontalAlignment: Text.AlignLeft
            maximumLineCount: 1
            size: 10
            weight: Font.DemiBold
        }

        ClampedText {
            width: card.contentWidth
            fullText: panel.run?.task ?? ""
            size: 10
            color: IslandPalette.cardSecondaryInk
        }

        Repeater {
            model: RunStepsModel { id: steps }

            Row {
                id: step

                required property var item

                spacing: 6

                StatusDot {
                    y: Math.round((stepTitle.height - height) / 2)
                    color: panel.trackerDot(step.item.status)
                }

                Column {
                    spacing: 1

                    IslandText {
                        id: stepTitle

                        width: card.contentWidth - 12
                        text: step.item.title
                        horizontalAlignment: Text.AlignLeft
                        maximumLineCount: 1
                        size: 10
                        weight: Font.DemiBold
                    }

                    ClampedText {
                        width: stepTitle.width
                        fullText: step.item.detail
                        size: 9
                        color: IslandPalette.cardInk
                    }
                }
            }
        }

        IslandText {
            visible: steps.count === 0
            text: "No tool steps recorded."
            size: 10
            color: IslandPalette.cardFaintInk
        }
    }
}
