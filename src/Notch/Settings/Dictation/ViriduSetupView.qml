import QtQuick
import Brillhaven

/// Installs the default speech engine, and tells its progress.
SettingsColumn {
    id: setup

    readonly property bool isInstalling: ViriduInstaller.state === ViriduInstaller.State.Installing
    readonly property bool isReady: ViriduInstaller.state === ViriduInstaller.State.Ready

    spacing: 8

    SettingsText {
        text: "Viridu 2 · English"
        size: 12
        weight: Font.DemiBold
    }

    SettingsNote {
        text: ViriduInstaller.statusLine
        size: 11
        color: IslandPalette.textPrimary
    }

    Spinner {
        visible: setup.isInstalling
        color: IslandPalette.textMuted
    }

    SettingsCapsuleButton {
        objectName: "installViridu"
        visible: !setup.isReady
        enabled: !setup.isInstalling
        text: setup.isInstalling ? "Installing…" : "Download Viridu 2"
        onClicked: ViriduInstaller.install()
    }

    SettingsTextButton {
        objectName: "openSetupLog"
        visible: ViriduInstaller.state === ViriduInstaller.State.Failed
        text: "Open setup log"
        onClicked: ViriduInstaller.openSetupLog()
    }

    SettingsTextButton {
        text: "Viridu 2 by NVIDIA · CC BY 4.0"
        weight: Font.Normal
        verticalPadding: 0
        spokenRole: Accessible.Link
        onClicked: ViriduInstaller.openModelPage()
    }
}
