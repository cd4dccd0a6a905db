import QtQuick
import Brillhaven

SettingsColumn {
    SpawnStepPage { id: page }

    SetupNote { text: "Open " + page.appName + " and run:" }

    SetupCard {
        padding: 10

        SetupPath {
            text: page.command
            color: SetupPalette.textPrimary
        }
    }

    SetupNote {
        text: page.explanation
        color: SetupPalette.textFaint
    }

    SetupNote {
        text: page.result
        color: page.isResultGood ? SetupPalette.accentLive : SetupPalette.accentDanger
    }

    Row {
        enabled: !page.isSpawning
        spacing: 8

        SetupButton {
            text: page.isSpawning ? "Opening…" : "Open " + page.appName
            onClicked: page.run()
        }

        SetupTextButton {
            objectName: "checkedOutput"
            anchors.verticalCenter: parent.verticalCenter
            text: "I checked the output"
            weight: Font.Medium
            color: page.isVerified ? SetupPalette.accentLive : SetupPalette.textSecondary
            onClicked: page.confirm()
        }
    }
}
