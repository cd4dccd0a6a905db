import QtQuick
import Brillhaven

/// The title of a row, over its detail.
Column {
    id: caption

    required property string title
    property string detail
    property real titleSize: 12
    /// The control that it is the label of speaks for it.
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
