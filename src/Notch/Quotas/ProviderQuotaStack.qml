pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The usage meters of the side column. While the pointer is over them, they show all their windows.
Column {
    id: stack

    readonly property bool hasContent: meters.hasContent
    readonly property bool isHovered: hover.hovered && visible
    readonly property real innerWidth: width - 2 * padding

    width: 148
    visible: hasContent
    padding: 4
    spacing: 2
    onIsHoveredChanged: App.quotas.usageWindowsHovered = isHovered
    Component.onDestruction: if (isHovered) App.quotas.usageWindowsHovered = false

    QuotaStackModel {
        id: meters

        isShown: App.island.surface === IslandState.IslandSurface.Expanded
    }

    HoverHandler { id: hover }

    Item {
        width: stack.innerWidth
        height: 16

        Row {
            x: 2
            spacing: 4

            QuotaText {
                height: 14
                text: "Usage"
                weight: Font.DemiBold
                monospaced: false
                color: IslandPalette.faintInk
            }

            QuotaText {
                height: 14
                text: meters.age
                size: 8
                color: IslandPalette.faintInk
            }
        }

        PlainButton {
            objectName: "refreshUsage"
            anchors.right: parent.right
            width: 14
            height: 14
            enabled: !meters.isRefreshing
            help: "Refresh usage from local Grok / Cursor / Codex / Claude sessions"
            onClicked: App.quotas.retryProviderQuotas()

            Symbol {
                anchors.centerIn: parent
                visible: !meters.isRefreshing
                name: "arrow.clockwise"
                size: 9
                color: IslandPalette.blue
            }

            Spinner {
                anchors.centerIn: parent
                visible: meters.isRefreshing && meters.isShown
                size: 8
                color: IslandPalette.blue
            }
        }
    }

    QuotaText {
        height: 12
        leftPadding: 2
        visible: meters.isChecking
        text: "Checking…"
        color: IslandPalette.faintInk
    }

    Repeater {
        model: meters.lines

        Column {
            id: meter

            required property quotaLine item

            objectName: "meter-" + item.id

            QuotaErrorRow {
                width: stack.innerWidth
                visible: meter.item.isError
                line: meter.item
                onRetry: App.quotas.retryProviderQuotas()
                onLogin: App.quotas.beginQuotaLogin(line.provider)
                onHide: App.quotas.hideQuotaMonitor(line.provider)
                onCopyLogin: App.quotas.copyQuotaLoginCommand(line.provider)
                onOpenAccount: App.quotas.openAccount(line.provider)
            }

            QuotaUsageBlock {
                width: stack.innerWidth
                visible: !meter.item.isError
                line: meter.item
                showWindows: meters.showWindows
            }
        }
    }

    HiddenQuotasFold {
        width: stack.innerWidth
        visible: meters.hidden.count > 0
        hidden: meters.hidden
        isOpen: App.quotas.quotaHiddenExpanded
        onToggled: App.quotas.toggleHiddenExpanded()
        onShow: provider => App.quotas.showQuotaMonitor(provider)
    }
}
