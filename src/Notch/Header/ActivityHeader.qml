import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The tabs of the panes, and a few words on the one that is shown.
Column {
    id: header

    required property int filteredSessionCount

    readonly property bool showsSessions: App.island.islandPane === IslandState.IslandPane.Sessions
    readonly property bool showsChat: App.island.islandPane === IslandState.IslandPane.Chat
    property int shownSessionCount

    spacing: 4

    // Follows the count only while visible: even a hidden item's change would draw the window anew.
    Binding on shownSessionCount {
        when: header.visible
        value: header.filteredSessionCount
        restoreMode: Binding.RestoreNone
    }

    RowLayout {
        width: header.width
        spacing: 8

        Row {
            spacing: 2
            Accessible.role: Accessible.PageTabList
            Accessible.name: "Panes"

            PaneTab {
                objectName: "sessionsTab"
                text: "Sessions"
                help: "Your coding sessions"
                count: header.shownSessionCount
                showsCount: true
                isSelected: header.showsSessions
                pulses: ActivityHeaderModel.isSessionsDrillActive && !isSelected
                onClicked: App.island.chooseIslandPane(IslandState.IslandPane.Sessions)
            }

            PaneTab {
                objectName: "chatTab"
                text: "Chat"
                help: "Your chat with " + App.companion.companionName
                count: App.chat.orchestratorChatModel.count
                isSelected: header.showsChat
                onClicked: App.island.chooseIslandPane(IslandState.IslandPane.Chat)
            }

            PaneTab {
                objectName: "brainTab"
                text: "Brain"
                help: "Model, tools and timers"
                count: ActivityHeaderModel.brainCount
                isSelected: App.island.islandPane === IslandState.IslandPane.Brain
                onClicked: App.island.chooseIslandPane(IslandState.IslandPane.Brain)
            }
        }

        SessionTag {
            objectName: "liveTag"
            visible: header.visible && header.showsSessions && ActivityHeaderModel.hasLiveSession
            text: "LIVE"
            color: IslandPalette.green

            HelpTip { text: "An agent is working, or was a moment ago" }
        }

        CapsuleButton {
            readonly property bool isEditing: App.sessions.sessionListEditing

            objectName: "editToggle"
            visible: header.showsSessions
            text: isEditing ? "Done" : "Edit"
            help: isEditing ? "Exit session edit mode" : "Select, hide, or rename sessions"
            size: 9
            color: isEditing ? IslandPalette.green : IslandPalette.secondaryInk
            fill: isEditing ? Qt.alpha(IslandPalette.green, 0.18) : IslandPalette.white(0.06)
            horizontalPadding: 7
            verticalPadding: 3
            onClicked: isEditing ? App.sessions.endSessionListEditing() : App.sessions.beginSessionListEditing()
        }

        SessionTag {
            visible: header.showsChat && App.chat.isChatBusy
            text: "think"
            color: IslandPalette.amber
        }

        Item {
            Layout.fillWidth: true
        }

        IslandText {
            // Hidden at a large text scale, where the model's name needs the room. The title row shows the grouping
            // too.
            visible: header.showsSessions && Typography.scale <= 1.1
            text: ActivityHeaderModel.groupingLabel
            size: 9
            weight: Font.Bold
            monospaced: true
            color: IslandPalette.faintInk

            HelpTip { text: "How the sessions are grouped: all in one list, by status, or by tool" }
        }

        BrainModelPill {
            objectName: "modelPill"
            Layout.fillWidth: true
            Layout.minimumWidth: Math.min(implicitWidth, 60 * Typography.scale) // for a narrow screen
            Layout.maximumWidth: Math.min(implicitWidth, 200 * Typography.scale)
            visible: slug !== ""
            slug: ActivityHeaderModel.modelSlug
            accent: IslandActivity.brainAccent
            isPickerShown: App.island.showModelPicker
            onClicked: App.island.showModelPicker = !App.island.showModelPicker

            BrainModelPopover {
                visible: App.island.showModelPicker && parent.visible
                onClosed: { // later, since the binding above may have caused this, and must not depend on itself
                    Qt.callLater(() => App.island.showModelPicker = false) // qmllint disable
                }
            }
        }
    }

    ToolsStrip {
        objectName: "toolsStrip"
        width: header.width
        visible: header.showsChat && tools.length > 0
        tools: ActivityHeaderModel.toolsUsed
    }
}
