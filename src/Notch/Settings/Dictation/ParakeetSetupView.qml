pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Installs one of the two large models, and tells which is in use.
SettingsColumn {
    id: setup

    readonly property bool isInstalling: ParakeetInstaller.state === ParakeetInstaller.State.Installing

    spacing: 8

    SettingsNote {
        text: ParakeetInstaller.statusLine
        size: 11
        color: IslandPalette.textPrimary
    }

    Spinner {
        visible: setup.isInstalling
        color: IslandPalette.textMuted
    }

    Repeater {
        model: [["v2", "English"], ["v3", "25 languages"]]

        SettingsCapsuleButton {
            required property var modelData
            readonly property string version: modelData[0]

            objectName: "installParakeet-" + version
            visible: ParakeetInstaller.used !== version
            enabled: !setup.isInstalling
            text: `Install Parakeet ${version} · ${modelData[1]}`
            onClicked: ParakeetInstaller.install(version)
        }
    }

    SettingsTextButton {
        objectName: "openParakeetLog"
        visible: ParakeetInstaller.state === ParakeetInstaller.State.Failed
        text: "Open setup log"
        onClicked: ParakeetInstaller.openSetupLog()
    }

    SettingsTextButton {
        text: "Parakeet by NVIDIA · CC BY 4.0"
        weight: Font.Normal
        verticalPadding: 0
        spokenRole: Accessible.Link
        onClicked: ParakeetInstaller.openModelPage()
    }
}
