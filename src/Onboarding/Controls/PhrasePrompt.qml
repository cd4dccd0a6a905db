import QtQuick
import Brillhaven

/// A caption, and below it in large letters what the user should say.
SettingsColumn {
    id: prompt

    required property string caption
    required property string phrase

    spacing: 6

    SetupCaption {
        text: prompt.caption
        size: 11
        weight: Font.DemiBold
        color: SetupPalette.textFaint
    }

    SetupCard {
        padding: 14
        verticalPadding: 12

        SetupNote {
            text: prompt.phrase
            size: 22
            weight: Font.Medium
            color: SetupPalette.textPrimary
        }
    }
}
