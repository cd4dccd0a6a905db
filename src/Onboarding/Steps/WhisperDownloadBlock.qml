import QtQuick
import Brillhaven

SettingsColumn {
    id: block

    required property VoiceEngineStepPage page

    SetupCard {
        visible: block.page.isDownloading
        padding: 10
        spacing: 6

        SetupMeter {
            value: block.page.downloadProgress
            color: SetupPalette.hairline
            Accessible.name: "Download"
        }

        SetupNote {
            text: block.page.downloadStatus
            color: SetupPalette.textMuted
        }
    }

    SetupLabel {
        visible: !block.page.isDownloading && block.page.isModelOnDisk
        text: block.page.whisperReadyLine
    }

    SettingsColumn {
        visible: !block.page.isDownloading && !block.page.isModelOnDisk

        SetupButton {
            text: block.page.downloadTitle
            horizontalPadding: 14
            verticalPadding: 8
            onClicked: block.page.download()
        }

        SetupNote {
            text: block.page.modelsFolder
            size: 10
            monospaced: true
            color: SetupPalette.textFaint
        }
    }
}
