pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Brillhaven

/// All shared pieces on one island, to be looked at.
Rectangle {
    width: 760
    height: island.height + 170
    gradient: Gradient {
        GradientStop { position: 0; color: "#2b3a55" }
        GradientStop { position: 1; color: "#6b5b73" }
    }
    Component.onCompleted: {
        popover.open()
        menu.open()
        focused.forceActiveFocus(Qt.TabFocusReason)
    }

    IslandVoiceGlowBorderHost {
        anchors.fill: island
        topExtension: island.topExtension
        bottomRadius: island.bottomRadius
        herActive: true
        speechLevel: 0.9
    }

    IslandOutline {
        id: island

        x: 60
        width: 640
        height: Math.ceil(pieces.height) + 28
        topExtension: 14
        bottomRadius: 24
        color: Qt.alpha(IslandPalette.deepInk, IslandPalette.isGlass ? 0.9 : 1)
        rimColor: IslandPalette.white(IslandPalette.isGlass ? 0.18 : 0)
    }

    ColumnLayout {
        id: pieces

        x: island.x + 18
        y: 8
        width: island.width - 36
        spacing: 10

        RowLayout {
            spacing: 6

            StatusDot { color: IslandPalette.green }
            IslandText { text: "Brillhaven"; weight: Font.DemiBold; Layout.fillWidth: true }
            NotchIconButton { systemName: "gearshape" }
            NotchIconButton { systemName: "waveform"; emphasized: true }
            NotchIconButton { systemName: "chevron.up" }
        }

        DashedDivider { Layout.fillWidth: true }

        RowLayout {
            spacing: 12

            IslandText { text: "Ink 13"; size: 13; weight: Font.DemiBold }
            IslandText { text: "Primary 12"; size: 12; color: IslandPalette.primaryInk }
            IslandText { text: "Secondary 10"; size: 10; color: IslandPalette.secondaryInk }
            IslandText { text: "Faint 9"; size: 9; color: IslandPalette.faintInk }
            IslandText { text: "main → 4m"; size: 9; monospaced: true }
            SelectableText { text: "<b>plain</b> שלום 🎉 Right Super" }
        }

        RowLayout {
            spacing: 8

            CapsuleButton { text: "No" }
            CapsuleButton { text: "Approve"; color: IslandPalette.deepInk; fill: IslandPalette.green }
            CapsuleButton { id: focused; text: "Focused" }
            CapsuleButton { text: "Disabled"; enabled: false }
            CapsuleButton {
                text: "Talk"
                size: 8
                horizontalPadding: 8
                verticalPadding: 2
                color: IslandPalette.green
                fill: Qt.alpha(color, 0.22)
                borderColor: Qt.alpha(color, 0.35)
                borderWidth: 0.5
            }
            TextButton { text: "Unhide all" }
            TextButton { text: "Update ready"; symbol: "arrow.down.circle.fill"; color: IslandPalette.green }
            Spinner {}
        }

        CardFrame {
            Layout.fillWidth: true
            contentItem: ColumnLayout {
                spacing: 7

                RowLayout {
                    spacing: 6

                    StatusDot { size: 7; color: IslandPalette.amber }
                    IslandText { text: "api-server"; size: 13; weight: Font.DemiBold; Layout.fillWidth: true }
                    SessionTag { text: "SAVED"; compact: true; color: IslandPalette.blue }
                    SessionTag { text: "NEEDS INPUT"; compact: true; color: IslandPalette.amber }
                    SessionTag { text: "LIVE"; color: IslandPalette.green }
                    SessionTag { text: "SUBAGENT"; color: IslandPalette.violet }
                    SessionTag { text: "FAILED"; color: IslandPalette.red }
                }

                RowLayout {
                    IslandTextField { placeholderText: "Session name"; Layout.fillWidth: true }
                    IslandTextField { text: "Mend the login"; Layout.fillWidth: true }
                }
            }
        }

        Flow {
            Layout.fillWidth: true
            spacing: 8

            Repeater {
                model: SymbolNames.all

                Symbol {
                    required property string modelData

                    name: modelData
                    size: 11
                }
            }
        }

        RowLayout {
            spacing: 12

            ThinkingOrbPresence {}
            ThinkingOrbPresence { keepsAmbientBubbles: true }
            ThinkingOrbPresence { agentIDs: ["a", "b", "c"] }
            ThinkingOrbPresence { size: 64; agentIDs: ["one", "two", "three"] }

            ListView {
                Layout.fillWidth: true
                Layout.preferredHeight: 64
                clip: true
                model: 12
                delegate: IslandText { text: "A line in a list that scrolls"; color: IslandPalette.primaryInk }
                T.ScrollBar.vertical: IslandScrollBar {}
            }

            CapsuleButton {
                text: "Popover"

                Popover {
                    id: popover

                    focus: false

                    IslandText { objectName: "popover"; text: "A popover may\nleave the island."; lineHeight: 1.2 }
                }
            }
        }
    }

    IslandOutline {
        x: 270
        y: island.height + 70
        width: 240
        height: 32
        topExtension: 3
        bottomRadius: 12

        IslandVoiceGlowBorderHost { anchors.fill: parent; z: -1; topExtension: 3; bottomRadius: 12; micLevel: 0.8 }
        ThinkingOrbPresence { x: 8; y: 3; size: 25; agentIDs: ["a", "b"] }
    }

    ContextMenu {
        id: menu

        x: 80
        y: island.height + 30
        focus: false
        onOpened: currentIndex = 0

        ContextMenuItem { text: "Rename…" }
        ContextMenuItem { text: "Select"; isOffered: false }
        ContextMenuItem { text: "Hide all in project"; isDestructive: true }
    }
}
