import QtQuick
import Brillhaven

/// What to hold and say, and the field where it arrives. That takes the keys when it comes on screen.
SettingsColumn {
    id: drill

    required property string keyLabel
    required property string phrase
    required property string value
    property alias fieldName: field.objectName

    signal edited(string text)

    Timer {
        interval: 1
        running: drill.visible
        onTriggered: field.forceActiveFocus()
    }

    SetupNote {
        text: "Press and hold " + drill.keyLabel + " and speak clearly."
        weight: Font.Medium
    }

    PhrasePrompt {
        caption: "Try saying:"
        phrase: drill.phrase
    }

    SetupCaption {
        text: "Test field"
        weight: Font.DemiBold
        color: SetupPalette.textFaint
    }

    SetupField {
        id: field

        value: drill.value
        placeholderText: "Your transcript appears here…"
        Accessible.name: "Test field"
        onTextEdited: drill.edited(text)
    }
}
