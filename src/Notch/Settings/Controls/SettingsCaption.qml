import QtQuick
import Brillhaven

/// The title of a row, above its detail.
Column {
    id: caption

    required property string title
    property string detail
    property real titleSize: 12
    /// False if the control that has this label tells it to a screen reader.
    property bool isSpoken: true

    spacing: 2

    SettingsNote {
        text: caption.title
        size: caption.titleSize
        weight: Font.DemiBold
        color: IslandPalette.textPrimary
        Accessible.ignored: !caption.isSpoken
    }

    SettingsNote {
        text: caption.detail
        size: 10
        Accessible.ignored: !caption.isSpoken
    }
}
