import QtQuick
import Brillhaven

SetupCardButton {
    id: engine

    required property string badge

    card.spacing: 3
    spokenRole: Accessible.RadioButton
    leading: Item {
        width: 16
        height: 18

        Rectangle {
            y: 2
            width: 16
            height: 16
            radius: 8
            color: "transparent"
            border.color: engine.isOn ? SetupPalette.accentLive : SetupPalette.hairline
            border.width: engine.isOn ? 5 : 1.5
        }
    }

    Row {
        spacing: 6

        SetupText {
            text: engine.text
            weight: Font.DemiBold
            Accessible.ignored: true
        }

        SetupCaption {
            anchors.verticalCenter: parent.verticalCenter
            text: engine.badge
            color: engine.isOn ? SetupPalette.accentLive : SetupPalette.textFaint
            Accessible.ignored: true
        }
    }

    SetupNote {
        text: engine.detail
        color: SetupPalette.textMuted
        Accessible.ignored: true
    }
}
