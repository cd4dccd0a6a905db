import QtQuick
import Brillhaven

SetupCard {
    id: row

    required property string title
    required property string detail
    required property string kbd

    padding: 10
    trailing: KeyChip { text: row.kbd }

    SetupText {
        text: row.title
        size: 13
        weight: Font.DemiBold
    }

    SetupNote {
        text: row.detail
        color: SetupPalette.textMuted
    }
}
