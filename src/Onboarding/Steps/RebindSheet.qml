import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Explains how to take Brillhaven's keys from another program.
T.Popup {
    id: sheet

    property neighborRow app

    signal rebound()

    anchors.centerIn: T.Overlay.overlay
    width: 360
    height: lines.height + 2 * padding
    padding: 18
    modal: true
    focus: true
    background: SetupCardShape {}
    T.Overlay.modal: Rectangle { color: Qt.rgba(0, 0, 0, 0.5) }

    FocusReturn {
        target: sheet
        owner: sheet.parent
    }

    SettingsColumn {
        id: lines

        spacing: 12

        SetupNote {
            text: "Hand " + sheet.app.name + "’s keys to Brillhaven"
            size: 16
            weight: Font.DemiBold
            color: SetupPalette.textPrimary
        }

        Repeater {
            model: sheet.app.rebindSteps

            SetupNote {
                required property int index
                required property string modelData

                text: (index + 1) + ". " + modelData
            }
        }

        Item {
            width: lines.width
            height: confirm.height

            SetupTextButton {
                anchors.verticalCenter: parent.verticalCenter
                text: "Keep " + sheet.app.name
                weight: Font.Normal
                color: SetupPalette.textMuted
                onClicked: sheet.close()
            }

            SetupButton {
                id: confirm

                objectName: "rebound"
                anchors.right: parent.right
                text: "I rebound " + sheet.app.name
                onClicked: {
                    sheet.rebound()
                    sheet.close()
                }
            }
        }
    }
}
