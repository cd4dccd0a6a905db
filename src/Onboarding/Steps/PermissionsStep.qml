import QtQuick
import Brillhaven

/// All three permissions at once.
SettingsColumn {
    id: step

    readonly property bool isReady: page.hasMicrophone && page.hasAccessibility

    PermissionStepPage { id: page }

    SetupNote {
        text: "Use Grant to enable Microphone and Accessibility, then press Next. Speech Recognition is optional "
              + "unless you choose macOS Speech."
    }

    SetupPath { text: page.requestingCopyLine }

    SetupNote {
        text: "Use Brillhaven from /Applications only. Quit extra copies, including Debug builds, so Microphone and "
              + "Accessibility stay on this one."
    }

    ExtraCopiesCard { page: page }

    PermissionCard {
        title: "Microphone"
        detail: "Type and Talk capture"
        ok: page.hasMicrophone
        isAbsent: page.lacksMicrophone
        onGrant: page.grantMicrophone()
    }

    PermissionCard {
        title: "Accessibility"
        detail: "Paste into your apps and respond to global shortcuts."
        ok: page.hasAccessibility
        onGrant: page.grantAccessibility()
    }

    PermissionCard {
        title: "Speech Recognition"
        detail: "Only needed for the macOS Speech engine; local engines do not need it."
        isRequired: false
        ok: page.hasSpeechRecognition
        onGrant: page.grantSpeechRecognition()
    }

    SetupLabel { text: step.isReady ? "Permissions granted" : "" }

    SetupTextButton {
        height: 28
        visible: !step.isReady
        symbol: "arrow.clockwise"
        text: "Refresh status"
        onClicked: page.refreshStatus()
    }

    SetupPath {
        text: page.stuckAfterUpdateBlurb
        monospaced: false
        color: SetupPalette.textFaint
    }

    SetupTextButton {
        text: "Copy reset commands"
        onClicked: page.copyResetCommands()
    }
}
