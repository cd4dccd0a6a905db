import QtQuick
import Brillhaven

SetupCard {
    component TabChip: SetupCardShape {
        id: chip

        required property string title
        required property string detail

        width: Math.ceil(lines.width) + 20
        height: Math.ceil(lines.height) + 16

        Column {
            id: lines

            x: 10
            y: 8
            spacing: 2

            SetupText {
                text: chip.title
                weight: Font.DemiBold
                color: chip.isOn ? SetupPalette.textPrimary : SetupPalette.textMuted
            }

            SetupText {
                text: chip.detail
                color: SetupPalette.textFaint
            }
        }
    }

    padding: 10
    spacing: 10

    Row {
        spacing: 8

        TabChip {
            title: "Chat"
            detail: "Talk with " + App.companion.companionName + ", your companion"
        }

        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            name: "arrow.right"
            size: 12
            textScale: 1
            color: SetupPalette.textMuted
            Accessible.role: Accessible.Graphic
            Accessible.name: "Then click Sessions"
        }

        TabChip {
            title: "Sessions"
            detail: "Your agents"
            isOn: true
        }
    }

    SetupNote {
        text: "Press-to-Talk uses Chat. We’ll keep the island open until you click Sessions — hover it if it tucked "
              + "away. Recent agentic sessions show up there on their own."
    }
}
