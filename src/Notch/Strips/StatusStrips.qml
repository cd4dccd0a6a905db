import QtQuick
import QtQuick.Layouts
import Brillhaven

/// Strips above the island's body that need the user's attention. Over the settings, only mail is shown.
ColumnLayout {
    id: strips

    readonly property bool showsAll: !App.island.showSettings
    readonly property var confirm: App.chat.islandConfirm

    Timer {
        interval: 1000
        repeat: true
        triggeredOnStart: true
        running: strips.visible && StatusStripsModel.timerID !== ""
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
        visible: strips.confirm !== undefined && (strips.showsAll || strips.confirm.kind === IslandConfirm.Kind.Mail)
        card: strips.confirm
        onAnswered: (accept, cardID) => App.chat.confirmFlow.resolve(accept, "strip", cardID)
        onLessOften: App.chat.confirmFlow.askLessOften()
    }

    ScheduleStrip {
        objectName: "scheduleStrip"
        visible: strips.showsAll && StatusStripsModel.timerID !== ""
        timer: StatusStripsModel.timerID
        line: StatusStripsModel.timerLine
        onCancelled: StatusStripsModel.cancelTimer(StatusStripsModel.timerID)
    }
}
