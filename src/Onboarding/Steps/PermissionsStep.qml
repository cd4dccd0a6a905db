import QtQuick
import Brillhaven

/// Microphone and accessibility on one page.
SettingsColumn {
    id: step

    readonly property bool isReady: page.hasMicrophone

    PermissionStepPage { id: page }

    PermissionCard {
        title: "Microphone"
        detail: "Type and Talk capture"
        ok: page.hasMicrophone
        isAbsent: page.lacksMicrophone
        onGrant: page.grantMicrophone()
    }

    PermissionCard {
        title: "Accessibility"
        detail: "Window actions, and text at the cursor."
        isRequired: false
        ok: page.isAccessibilityOn
        onGrant: page.grantAccessibility()
    }

    SetupLabel { text: step.isReady ? "Ready" : "" }

    SetupTextButton {
        height: 28
        visible: !step.isReady
        symbol: "arrow.clockwise"
        text: "Refresh status"
        onClicked: page.refreshStatus()
    }
}
