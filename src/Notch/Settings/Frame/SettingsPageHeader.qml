import QtQuick
import Brillhaven

/// The tab's name, the state of brain and speech recognition, and a button that closes the settings.
Item {
    id: header

    required property SettingsPaneChrome frame

    height: Math.max(titles.height, pills.height)

    Column {
        id: titles

        width: pills.x - 18
        spacing: 3

        SettingsText {
            text: header.frame.title
            size: 17
            weight: Font.DemiBold
            Accessible.role: Accessible.Heading
        }

        SettingsNote {
            text: header.frame.subtitle
            size: 11
            color: IslandPalette.textMuted
        }
    }

    Column {
        id: pills

        x: parent.width - width
        width: Math.max(buttons.width, speechPill.visible ? speechPill.width : 0)
        spacing: 6

        Row {
            id: buttons

            x: parent.width - width
            spacing: 6

            SettingsButton {
                objectName: "settingsBrainPill"
                anchors.verticalCenter: parent.verticalCenter
                help: picker.visible ? "" : "Choose model"
                radius: height / 2
                Accessible.name: "Choose model: " + header.frame.shortBrain
                onClicked: picker.visible ? picker.close() : picker.open()

                contentItem: SettingsStatusDot {
                    ok: App.brain.llmHealthy
                    dotColor: IslandActivity.brainAccent
                    label: header.frame.shortBrain
                    Accessible.ignored: true
                }

                BrainModelPopover {
                    id: picker
                }
            }

            NotchIconButton {
                objectName: "leaveSettings"
                systemName: "xmark"
                help: "Close settings"
                diameter: 24
                color: IslandPalette.textMuted
                fill: IslandPalette.white(0.07)
                focusPolicy: Qt.StrongFocus
                onClicked: App.island.closeSettings()
            }
        }

        SettingsStatusDot {
            id: speechPill

            objectName: "speechPill"
            x: parent.width - width
            visible: header.frame.showsSpeechStatus
            ok: header.frame.sttReady
            label: header.frame.sttStatusLabel
        }
    }
}
