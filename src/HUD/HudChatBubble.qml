pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The card beside the head: the end of the chat, and a field to add to it.
FocusScope {
    id: bubble

    required property CompanionHudController hud
    property rect frame
    property bool isOpen: false
    property bool fades: true

    component FooterButton: TextButton {
        textScale: 1
        weight: Font.Medium
    }

    x: frame.x
    y: frame.y
    width: frame.width
    height: frame.height
    focus: true
    opacity: isOpen ? 1 : 0
    scale: 0.96 + 0.04 * opacity
    transformOrigin: Item.Left

    Behavior on opacity {
        enabled: bubble.fades

        NotchOpenAnimation {}
    }

    FocusKeeper { area: bubble }

    // A shadow that needs no GPU.
    Repeater {
        model: 8

        Rectangle {
            required property int index
            readonly property int spread: 2 + 2 * index

            x: -spread
            y: -spread + index
            width: bubble.width + 2 * spread
            height: bubble.height + 2 * spread
            radius: card.radius + spread
            color: "transparent"
            border.width: 2 * spread
            border.color: Qt.rgba(0, 0, 0, 0.055 - 0.006 * index)
        }
    }

    Rectangle {
        id: card

        anchors.fill: parent
        radius: 16
        color: IslandPalette.deepInk

        InnerBorder {
            radius: card.radius
            lineColor: IslandPalette.white(0.1)
        }
    }

    ColumnLayout {
        anchors.fill: parent
        anchors.margins: 12
        anchors.bottomMargin: 22
        spacing: 8

        HudBubbleHeader {
            onCollapseWanted: bubble.hud.collapse()
        }

        HudUnderlayChip {
            Layout.fillWidth: true
            visible: label !== ""
            label: HudModel.chipLabel
            labelHelp: HudModel.chipHelp
            isLinked: HudModel.isLinked
        }

        HudMessages {
            Layout.fillWidth: true
            Layout.fillHeight: true
            visible: HudModel.rows.count > 0 || bubble.height > 172
            isShown: bubble.hud.isExpanded
        }

        HudToolApprovalCard {
            Layout.fillWidth: true
            visible: bubble.hud.isExpanded && App.chat.islandConfirm !== undefined
            card: App.chat.islandConfirm
            mostStatusHeight: Math.min(88, bubble.height - 196)
            onAnswered: (accept, cardID) => App.chat.confirmFlow.resolve(accept, "hud", cardID)
            onLessOften: App.chat.confirmFlow.askLessOften()
        }

        HudComposer {
            Layout.fillHeight: false
            hud: bubble.hud
            mostLines: bubble.height > 172 ? 3 : 2
        }

        Row {
            spacing: 10

            FooterButton {
                objectName: "openInIsland"
                text: HudModel.isLinked ? "Open linked session" : "Open in island"
                color: IslandPalette.secondaryInk
                onClicked: bubble.hud.openInIsland()
            }

            FooterButton {
                visible: HudModel.chipLabel !== ""
                text: "Refresh context"
                color: IslandPalette.faintInk
                onClicked: HudModel.refreshContext()
            }
        }
    }

    MouseArea {
        objectName: "resizeGrip"
        anchors.right: parent.right
        anchors.bottom: parent.bottom
        anchors.margins: 6
        width: 22
        height: 22
        cursorShape: Qt.SizeFDiagCursor
        preventStealing: true
        onPressed: press => bubble.hud.resizeMoved(mapToItem(null, press.x, press.y))
        onPositionChanged: move => bubble.hud.resizeMoved(mapToItem(null, move.x, move.y))
        onReleased: bubble.hud.resizeEnded()
        onCanceled: bubble.hud.resizeEnded()

        Grid {
            anchors.centerIn: parent
            columns: 2
            spacing: 2.5

            Repeater {
                model: 6

                Rectangle {
                    width: 2.5
                    height: 2.5
                    radius: 1.25
                    color: IslandPalette.faded(IslandPalette.faintInk, 0.9)
                }
            }
        }

        HelpTip {
            text: "Drag to resize"
            isSuppressed: (parent as MouseArea).pressed
        }
    }
}
