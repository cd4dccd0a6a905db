import QtQuick
import Brillhaven

/// Lists other copies of the program. Hidden without any.
SetupCard {
    id: card

    required property PermissionStepPage page

    visible: copies.count > 0
    spacing: 8

    SetupText {
        text: "Other Brillhaven copies"
        weight: Font.DemiBold
    }

    SetupNote { text: "Quit these: they answer the same keys." }

    Repeater {
        id: copies

        model: card.page.extraCopies

        SetupPath {
            required property var modelData

            text: (modelData.isRunning ? "Running · " : "") + modelData.path
            color: modelData.isRunning ? SetupPalette.accentWarn : SetupPalette.textMuted
        }
    }

    SetupButton {
        text: "Quit extra copies"
        horizontalPadding: 10
        verticalPadding: 5
        onClicked: card.page.quitExtraCopies()
    }
}
