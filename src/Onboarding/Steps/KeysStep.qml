pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    ShortcutsStepPage { id: page }

    KeyRow {
        title: "Type"
        detail: "Hold, speak, release."
        kbd: page.resolvedTypeLabel
    }

    KeyRow {
        title: "Talk"
        detail: "Hold, speak to your companion " + App.companion.companionName + ", release."
        kbd: page.resolvedTalkLabel
    }

    Repeater {
        model: page.appsToFix

        SetupCardButton {
            id: fix

            required property neighborRow modelData

            objectName: "fix-" + modelData.id
            text: "Fix " + modelData.name
            detail: modelData.freeLine
            card.padding: 10
            trailing: SetupCaption {
                text: "Still live"
                weight: Font.DemiBold
                color: SetupPalette.accentWarn
            }
            onClicked: {
                sheet.app = modelData
                sheet.open()
            }

            SetupText {
                text: fix.text
                weight: Font.DemiBold
            }

            SetupNote {
                text: fix.detail
                color: SetupPalette.textMuted
            }
        }
    }

    RebindSheet {
        id: sheet

        onRebound: page.noteRebound(app.id)
    }
}
