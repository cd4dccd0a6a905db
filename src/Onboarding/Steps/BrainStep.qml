pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    id: step

    /// True once the user has done something, whose result is shown at the end.
    readonly property bool endsInNews: hasChosen || page.isTested || page.error !== ""
    property bool hasChosen: false

    spacing: 8

    BrainStepPage { id: page }

    Repeater {
        model: page.providers

        ChoiceCard {
            required property settingsChoice modelData

            objectName: "provider-" + modelData.id
            text: modelData.title
            detail: modelData.detail
            isOn: modelData.id === page.provider
            onClicked: {
                step.hasChosen = true
                page.selectProvider(modelData.id)
                if (keyField.visible)
                    keyField.forceActiveFocus()
            }
        }
    }

    SetupField {
        id: keyField

        objectName: "providerKey"
        visible: page.keyName !== ""
        padding: 8
        size: 12
        echoMode: TextInput.Password
        value: page.key
        placeholderText: page.keyName
        Component.onCompleted: SecretFields.conceal(keyField, placeholderText)
        onPlaceholderTextChanged: SecretFields.conceal(keyField, placeholderText)
        onTextEdited: page.editKey(text)
        // Return checks and saves the key, instead of going on without it.
        Keys.onReturnPressed: checkKey()
        Keys.onEnterPressed: checkKey()

        function checkKey() {
            page.check()
            selectConcealed()
        }
    }

    SetupNote {
        text: page.keyNote
        size: 11
        color: SetupPalette.textFaint
    }

    SetupLabel {
        symbol: "info.circle"
        text: page.hasAuthFile ? "Local auth file found; login not verified" : ""
    }

    SetupButton {
        objectName: "check"
        enabled: page.provider !== ""
        text: page.checkTitle
        onClicked: page.check()
    }

    SetupLabel {
        isNews: true
        text: page.news
    }

    SetupNote {
        isNews: true
        text: page.error
        color: SetupPalette.accentDanger
    }

    SetupNote {
        text: page.otherBrain !== "" ? page.otherBrain
            : page.isTested ? "" : "With a local server, or no brain yet, go on: Settings → Brain has the other choices."
        size: 11
        color: SetupPalette.textFaint
    }
}
