import QtQuick
import QtQuick.Layouts
import Brillhaven

/// What needs the user's attention, above the island's body. Over the settings, only mail does.
ColumnLayout {
    id: strips

    readonly property bool showsAll: !App.island.showSettings
    readonly property var confirm: App.chat.islandConfirm
    readonly property var handoff: App.mail.emailHandoffPending

    Timer {
        interval: 1000
        repeat: true
        triggeredOnStart: true
        running: strips.visible && (strips.confirm !== undefined || StatusStripsModel.timerID !== "")
        onTriggered: StatusStripsModel.readClock()
    }

    ColumnLayout {
        objectName: "healthStrip"
        visible: strips.showsAll && StatusStripsModel.healthRows.count > 0
        spacing: 4

        Repeater {
            model: StatusStripsModel.healthRows

            HealthStripRow {
                onActionChosen: action => App.health.handleHealthStripAction(action)
            }
        }
    }

    EmailUrgentStrip {
        objectName: "emailUrgentStrip"
        visible: banner !== ""
        banner: App.mail.emailUrgentBanner
        detail: App.mail.emailUrgentDetail
        onDismissed: {
            App.mail.emailUrgentBanner = ""
            App.mail.emailUrgentDetail = ""
        }
    }

    IslandConfirmStrip {
        objectName: "islandConfirmStrip"
        visible: strips.showsAll && strips.confirm !== undefined
        cardID: strips.confirm?.id ?? ""
        tool: strips.confirm?.tool ?? ""
        detail: strips.confirm?.detail || (strips.confirm?.reason ?? "")
        statusLine: StatusStripsModel.confirmStatusLine
        onAnswered: (accept, cardID) => App.chat.confirmFlow.resolve(accept, "strip", cardID)
    }

    EmailHandoffStrip {
        objectName: "emailHandoffStrip"
        visible: strips.handoff !== undefined
        requestID: strips.handoff?.id ?? ""
        senderAddress: strips.handoff?.senderAddress ?? ""
        pasteText: strips.handoff?.pasteText ?? ""
        onAnswered: (approve, requestID) => App.mail.resolveEmailHandoff(approve, "strip", requestID)
    }

    ScheduleStrip {
        objectName: "scheduleStrip"
        visible: strips.showsAll && StatusStripsModel.timerID !== ""
        line: StatusStripsModel.timerLine
        onCancelled: StatusStripsModel.cancelTimer(StatusStripsModel.timerID)
    }
}
