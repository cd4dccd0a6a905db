import QtQuick
import Brillhaven

SetupCardButton {
    id: choice

    card.spacing: 4
    spokenRole: Accessible.RadioButton
    leading: Symbol {
        name: choice.isOn ? "checkmark.circle.fill" : "circle"
        size: 16
        textScale: 1
        color: choice.isOn ? SetupPalette.accentLive : SetupPalette.textMuted
    }

    SetupNote {
        text: choice.text
        size: 13
        weight: Font.DemiBold
        color: SetupPalette.textPrimary
        Accessible.ignored: true
    }

    SetupNote {
        text: choice.detail
        color: SetupPalette.textMuted
        Accessible.ignored: true
    }
}
