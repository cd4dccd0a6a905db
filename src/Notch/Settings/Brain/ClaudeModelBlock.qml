import QtQuick
import Brillhaven

SettingsColumn {
    id: block

    readonly property KeyField key: App.brain.claudeKey

    spacing: 8

    ClaudeModelPage { id: page }

    ProviderModelChips {
        source: page
        minimumCellWidth: 180
    }

    ModelIdField { source: page }

    SettingsNote {
        text: block.key.label
        size: 10
        weight: Font.Medium
        color: IslandPalette.textPrimary
    }

    SettingsButtonRow {
        enabled: !block.key.isBusy

        SettingsTextButton {
            text: "Sign in with Claude CLI"
            onClicked: App.brain.beginClaudeOAuthLogin()
        }

        SettingsTextButton {
            text: "Recheck"
            onClicked: App.brain.recheckClaudeAuth()
        }

        SettingsTextButton {
            text: block.key.isBusy ? "Working…" : "Test"
            onClicked: App.brain.testClaudeConnection()
        }
    }

    SettingsNote {
        text: "Sign-in opens Claude CLI's own browser flow. Detected subscription OAuth is not verified API access: "
            + "Anthropic does not support third-party claude.ai login. Test before using Talk. "
            + "An Anthropic API key is the supported fallback."
    }

    SettingsSwitch {
        objectName: "useClaudeKey"
        text: "Use API key instead of subscription OAuth"
        isOn: page.usesAPIKey
        onSwitched: isOn => page.switchToAPIKey(isOn)
    }

    KeyDraftField {
        id: field

        key: block.key
        placeholderText: "Optional Anthropic API key (sk-ant-…)"
        name: "Anthropic API key"
    }

    SettingsCapsuleButton {
        text: "Save API key"
        enabled: block.key.draft !== ""
        onClicked: {
            field.forceActiveFocus()
            block.key.save()
        }
    }

    KeyMessage { key: block.key }
}
