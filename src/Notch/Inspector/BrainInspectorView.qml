pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The Brain pane: who answers, and what the assistant has just been doing.
Flickable {
    id: view

    required property BrainInspectorModel inspector
    readonly property brainInspectorSnapshot snapshot: inspector.snapshot

    signal pickerWanted

    function joined(lines: var, separator: string): string {
        return lines.join(separator)
    }

    function bullets(lines: var): string {
        return joined(lines.map(line => "• " + line), "\n")
    }

    function labelled(label: string, text: string): string {
        return text === "" ? "" : label + text
    }

    contentHeight: cards.height + 16
    flickableDirection: Flickable.VerticalFlick
    boundsBehavior: Flickable.StopAtBounds
    clip: true

    EvenWheel { view: view }

    Column {
        id: cards

        x: 12
        y: 8
        width: view.width - 24
        spacing: 10

        InspectorCard {
            title: "Active brain"
            symbol: "brain.head.profile"

            Item {
                width: parent.width
                height: choose.height

                StatusDot {
                    anchors.verticalCenter: parent.verticalCenter
                    color: IslandActivity.brainAccent
                }
                IslandText {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    width: choose.x - x - 6
                    text: view.inspector.activeLabel
                    size: 10
                    weight: Font.DemiBold
                    elide: Text.ElideMiddle
                }
                TextButton {
                    id: choose

                    anchors.right: parent.right
                    text: "Choose model…"
                    size: 9
                    onClicked: view.pickerWanted()
                }
            }
            InspectorLine {
                text: view.inspector.mismatchNote
                size: 9
                color: IslandPalette.cardFaintInk
            }
            Flow {
                width: parent.width
                visible: view.inspector.chipLabels.length > 0
                spacing: 4

                Repeater {
                    model: view.inspector.chipLabels

                    CapsuleButton {
                        required property string modelData
                        required property int index
                        readonly property bool isActive: index === view.inspector.activeChip

                        objectName: "brainChip" + index
                        text: modelData
                        help: isActive ? "Active brain" : "Switch to " + modelData
                        size: 9
                        weight: isActive ? Font.DemiBold : Font.Medium
                        color: isActive ? IslandPalette.ink : IslandPalette.cardInk
                        fill: isActive ? Qt.alpha(IslandPalette.blue, 0.22) : IslandPalette.white(0.06)
                        horizontalPadding: 8
                        verticalPadding: 3
                        spokenRole: Accessible.RadioButton
                        spokenChecked: isActive
                        onClicked: view.inspector.choose(index)
                    }
                }
            }
        }

        InspectorCard {
            title: "What the agent just did"
            symbol: "checkmark.circle"

            InspectorLine {
                text: view.joined(view.snapshot.lastTools, " · ")
                monospaced: true
                color: IslandPalette.cardInk
            }
            InspectorLine {
                visible: view.snapshot.lastTools.length === 0 && view.snapshot.worldDeltas.length === 0
                text: "No tool receipts this session yet."
                color: IslandPalette.cardSecondaryInk
            }
            InspectorLine { text: view.bullets(view.snapshot.worldDeltas) }
            InspectorLine {
                text: view.labelled("Held back: ", view.snapshot.lastSuppressed)
                size: 9
                color: IslandPalette.amber
            }
            SelectableText {
                width: parent.width
                visible: text !== ""
                text: view.labelled("Verify (harness): ", view.snapshot.lastVerify)
                size: 9
                color: IslandPalette.cardFaintInk
            }
            InspectorLine {
                text: view.labelled("Waiting on you: ", view.snapshot.confirmLine)
                size: 9
                weight: Font.DemiBold
                color: IslandPalette.amber
            }
        }

        InspectorCard {
            title: "Talk thread"
            symbol: "bubble.left.and.bubble.right"

            InspectorLine {
                text: view.snapshot.voiceThreadTitle + " · " + view.snapshot.voiceThreadKind + " · "
                      + view.snapshot.voiceUserTurns + (view.snapshot.voiceUserTurns === 1 ? " ask" : " asks")
                color: IslandPalette.cardInk
            }
            SelectableText {
                width: parent.width
                text: view.snapshot.handoffNote || "Same thread — 30 minutes of silence starts a new one."
                size: 9
                color: IslandPalette.cardFaintInk
                selectByMouse: view.snapshot.handoffNote !== ""
            }
        }

        InspectorCard {
            visible: view.snapshot.schedules.length > 0 || view.snapshot.backgroundJobs.length > 0
            title: "In flight"
            symbol: "clock"

            InspectorLine { text: view.bullets(view.snapshot.schedules) }
            InspectorLine {
                text: view.bullets(view.snapshot.backgroundJobs)
                color: IslandPalette.cardInk
            }
        }
    }
}
