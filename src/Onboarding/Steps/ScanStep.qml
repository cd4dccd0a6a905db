pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    id: step

    readonly property var apps: Array.from(page.dictationApps)

    ShortcutsStepPage { id: page }

    SetupCard {
        spacing: 3
        alignsTop: true
        leading: Symbol {
            name: page.hasClash ? "exclamationmark.triangle.fill" : "checkmark.circle.fill"
            size: 18
            textScale: 1
            color: page.hasClash ? SetupPalette.accentWarn : SetupPalette.accentLive
        }

        SetupText {
            text: page.hasClash ? "One app may use the same shortcuts" : "No shortcut conflict found"
            size: 13
            weight: Font.DemiBold
        }

        SetupNote {
            text: page.hasClash ? "On the next step, choose which app should own those keys."
                                : "Brillhaven can use its default shortcuts, " + page.defaultKeys + "."
        }
    }

    Repeater {
        model: step.apps.filter(app => app.clashes)

        DetectedAppRow {
            required property neighborRow modelData

            name: modelData.name
            detail: modelData.mayUseLine
            status: "Needs a choice"
            accent: SetupPalette.accentWarn
        }
    }

    SetupCaption {
        visible: others.count > 0
        text: "Also found — not a conflict"
        weight: Font.DemiBold
        color: SetupPalette.textFaint
    }

    Repeater {
        id: others

        model: step.apps.filter(app => !app.clashes)

        DetectedAppRow {
            required property neighborRow modelData

            name: modelData.name
            detail: "Built-in or inactive shortcut"
            status: "No action"
            accent: SetupPalette.textMuted
        }
    }
}
