pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The global hotkeys, for a card of any page.
SettingsColumn {
    HotkeysPage { id: page }

    Repeater {
        model: page.lines.length

        SettingsColumn {
            id: row

            required property int index
            readonly property hotkeyLine line: page.lines[index]

            spacing: 4

            HotkeyRecorderButton {
                width: parent.width
                title: row.line.title
                binding: row.line.binding
                onRecorded: binding => page.record(row.index, binding)
            }

            SettingsNote {
                text: row.line.clash
                size: 10
                color: IslandPalette.accentWarn
            }

            SettingsNote { text: row.line.detail }
        }
    }

    SettingsTextButton {
        objectName: "resetHotkeys"
        text: "Reset defaults"
        verticalPadding: 2
        onClicked: page.resetDefaults()
    }

    SettingsNote { text: "Avoid assigning the same combo to Talk and Type. The Menu key counts as Right Super. Esc always cancels." }
}
