pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    ShortcutsStepPage { id: page }

    SetupNote {
        text: page.situationLine
        color: page.hasClash ? SetupPalette.accentWarn : SetupPalette.textSecondary
    }

    ChoiceCard {
        text: "Use Brillhaven for Talk and Type"
        detail: "Use " + page.defaultKeys + ". Quit or rebind conflicting apps yourself; Brillhaven cannot change their shortcuts."
        isOn: page.choseBrillhaven
        onClicked: page.chooseBrillhaven()
    }

    ChoiceCard {
        text: "Keep the other app for dictation"
        detail: page.keepOtherDetail
        isOn: page.choseOther
        onClicked: page.keepOtherApp()
    }

    SettingsColumn {
        visible: page.dictationApps.length > 0
        topPadding: 12
        spacing: 8

        SetupTextButton {
            id: disclosure

            property bool isOpen: false

            objectName: "detectedApps"
            symbol: isOpen ? "chevron.down" : "chevron.right"
            text: "Detected dictation apps (" + page.dictationApps.length + ")"
            weight: Font.Normal
            color: SetupPalette.textSecondary
            onClicked: isOpen = !isOpen
        }

        Repeater {
            model: disclosure.isOpen ? page.dictationApps : []

            DetectedAppRow {
                required property neighborRow modelData

                name: modelData.name
                detail: modelData.clashes ? modelData.mayUseLine : "No shared shortcut detected"
                status: modelData.clashes ? "Possible conflict" : "No action"
                accent: modelData.clashes ? SetupPalette.accentWarn : SetupPalette.textMuted
            }
        }
    }
}
