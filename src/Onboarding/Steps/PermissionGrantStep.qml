import QtQuick
import Brillhaven

/// A step that asks for one permission.
SettingsColumn {
    id: step

    readonly property PermissionStepPage page: PermissionStepPage {}
    required property string title
    required property string detail
    required property bool ok
    property alias isAbsent: card.isAbsent

    signal grant()

    SetupPath { text: step.page.requestingCopyLine }

    SetupPath {
        text: step.page.preferredCopyLine
        color: SetupPalette.textSecondary
    }

    PermissionCard {
        id: card

        title: step.title
        detail: step.detail
        ok: step.ok
        onGrant: step.grant()
    }

    SetupNote { text: step.ok ? "This desktop asks for no such permission: there is nothing to grant, so go on with Next." : "" }

    ExtraCopiesCard { page: step.page }

    SetupTextButton {
        symbol: "arrow.clockwise"
        text: "Refresh status"
        onClicked: step.page.refreshStatus()
    }

    SetupNote {
        text: "Permissions stuck after an update? Copy the reset commands, run them in Terminal, then turn "
              + "Brillhaven back on in System Settings. Confirm the row is /Applications/Brillhaven.app."
        size: 11
        color: SetupPalette.textFaint
    }

    SetupTextButton {
        text: "Copy reset commands"
        onClicked: step.page.copyResetCommands()
    }
}
