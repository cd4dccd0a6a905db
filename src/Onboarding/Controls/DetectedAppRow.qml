import QtQuick
import Brillhaven

SetupCard {
    id: row

    required property string name
    required property string detail
    required property string status
    required property color accent

    padding: 10
    leading: Symbol {
        name: "waveform"
        size: 12
        textScale: 1
        color: row.accent
    }
    trailing: SetupCaption {
        text: row.status
        weight: Font.DemiBold
        color: row.accent
    }

    SetupText {
        text: row.name
        weight: Font.DemiBold
    }

    SetupNote {
        text: row.detail
        color: SetupPalette.textMuted
    }
}
