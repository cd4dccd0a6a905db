import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    AppleModelPage { id: page }

    SettingsStatusRow {
        dotColor: page.isAvailable ? IslandPalette.systemGreen : IslandPalette.systemOrange
        text: page.isAvailable ? "On-device model ready" : "Not ready"
        color: IslandPalette.textPrimary
    }

    SettingsNote {
        text: page.availability
        size: 10
        color: IslandPalette.textSecondary
    }

    SettingsNote {
        text: "Private ~3B System Language Model. Rivudero/chat only. "
            + "Tool catalog is light (no bash/write_file/run_agent_task)."
    }

    SettingsLabel {
        text: "Model: apple-foundation"
        monospaced: true
    }

    SettingsTextButton {
        text: "Recheck Apple Intelligence"
        verticalPadding: 2
        onClicked: App.brain.recheckHealth()
    }
}
