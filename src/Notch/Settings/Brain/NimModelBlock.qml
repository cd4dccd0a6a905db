import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 8

    NimModelPage { id: page }

    SettingsLabel { text: "Base URL" }

    SettingsField {
        objectName: "baseURLField"
        value: page.baseURL
        placeholderText: page.cloudBaseURL
        monospaced: true
        name: "Base URL"
        onEdited: text => page.editBaseURL(text)
        onFinished: page.commitBaseURL()
    }

    // A click must not take the focus from the field above, which would then hand in the text that is to be replaced.
    SettingsButtonRow {
        SettingsTextButton {
            objectName: "cloudNim"
            text: "Cloud NIM"
            focusPolicy: Qt.TabFocus
            onClicked: page.useCloud()
        }

        SettingsTextButton {
            text: "Local :8000"
            focusPolicy: Qt.TabFocus
            onClicked: page.useLocal()
        }
    }

    ProviderModelChips {
        source: page
        minimumCellWidth: 180
    }

    SettingsNote { text: page.countLine }
    SettingsLabel { text: "Custom model id" }
    ModelIdField { source: page }
}
