import QtQuick
import Brillhaven

/// Whether the program may paste into the windows of agents.
SettingsGroupedCard {
    id: card

    required property bool isTrusted
    required property string requestingCopyLine
    required property string appIdentity
    signal recheckWanted

    spacing: 4

    SettingsStatusRow {
        dotColor: card.isTrusted ? IslandPalette.accentLive : IslandPalette.accentWarn
        text: card.isTrusted ? "Granted — paste & Terminal tabs OK" : "Off — live paste blocked"
        color: IslandPalette.textPrimary

        SettingsTextButton {
            text: card.isTrusted ? "Refresh" : "Grant…"
            color: card.isTrusted ? IslandPalette.textMuted : IslandPalette.accentInfo
            onClicked: card.recheckWanted()
        }
    }

    SettingsNote { text: card.isTrusted ? "" : "Grant Accessibility to paste into live agent windows." }

    SelectableText {
        width: parent.width
        text: card.requestingCopyLine
        size: 8 / Typography.scale
        monospaced: true
        color: IslandPalette.textFaint
    }

    SettingsNote {
        text: card.isTrusted ? "" : card.appIdentity
        size: 8
        monospaced: true
        maximumLineCount: 2
        elide: Text.ElideRight
    }
}
