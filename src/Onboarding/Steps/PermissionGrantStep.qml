import QtQuick
import Brillhaven

/// A step with one permission or device.
SettingsColumn {
    id: step

    readonly property PermissionStepPage page: PermissionStepPage {}
    required property string title
    required property string detail
    required property bool ok
    property alias isAbsent: card.isAbsent
    property alias isRequired: card.isRequired

    signal grant()

    PermissionCard {
        id: card

        title: step.title
        detail: step.detail
        ok: step.ok
        onGrant: step.grant()
    }

    SetupTextButton {
        visible: card.isRequired
        symbol: "arrow.clockwise"
        text: "Refresh status"
        onClicked: step.page.refreshStatus()
    }
}
