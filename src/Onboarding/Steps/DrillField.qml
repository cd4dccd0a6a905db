import QtQuick
import Brillhaven

/// The key to hold, the words to say, and the field where they arrive. The field takes the focus when it appears.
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
