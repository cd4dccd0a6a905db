import QtQuick
import Brillhaven

/// Whisper's models, and the download of the chosen one.
SettingsColumn {
    id: block

    required property TypeEnginePage page

    spacing: 8

    SettingsLabel { text: "Whisper model" }

    SettingsChoiceList {
        items: block.page.models
        selectedId: block.page.model
        onSelected: id => block.page.selectModel(id)
    }

    SettingsNote {
        text: block.page.modelLine
        size: 10
        weight: Font.Medium
        color: block.page.isModelOnDisk ? IslandPalette.accentLive : IslandPalette.textMuted
    }

    SettingsText {
        width: parent.width
        text: block.page.modelsFolder
        size: 9
        monospaced: true
        color: IslandPalette.textFaint
    }

    SettingsColumn {
        visible: block.page.isDownloading
        spacing: 4

        Rectangle {
            width: parent.width
            height: 4
            radius: 2
            color: IslandPalette.white(0.1)
            Accessible.role: Accessible.ProgressBar
            Accessible.name: block.page.downloadStatus

            Rectangle {
                width: parent.width * block.page.downloadProgress
                height: parent.height
                radius: parent.radius
                color: IslandPalette.accentInfo
            }
        }

        SettingsNote {
            text: block.page.downloadStatus
            color: IslandPalette.textSecondary
        }

        SettingsTextButton {
            objectName: "cancelDownload"
            text: "Cancel download"
            color: IslandPalette.accentDanger
            onClicked: block.page.cancelDownload()
        }
    }

    Row {
        visible: !block.page.isDownloading && block.page.isModelOnDisk
        spacing: 10

        SettingsText {
            anchors.verticalCenter: parent.verticalCenter
            text: block.page.onDiskLine
            size: 10
            weight: Font.DemiBold
            color: IslandPalette.accentLive
        }

        SettingsTextButton {
            objectName: "redownload"
            text: "Re-download"
            weight: Font.Medium
            color: IslandPalette.textMuted
            onClicked: block.page.download()
        }
    }

    SettingsTextButton {
        objectName: "downloadModel"
        visible: !block.page.isDownloading && !block.page.isModelOnDisk
        text: block.page.downloadTitle
        size: 11
        onClicked: block.page.download()
    }
}
