import QtQuick
import Brillhaven

SettingsColumn {
    ConnectorsPage { id: page }

    SettingsTopic { text: "Connectors" }

    SettingsNote {
        text: "Built-in desktop tools work without connectors."
        size: 10
    }

    SettingsCard {
        title: "Common connectors"

        ConnectorRows {
            lines: page.connectors
            onSwitched: (id, isOn) => page.switchConnector(id, isOn)
        }
    }

    ConnectorToolCard {
        id: blenderTools

        title: "Blender MCP tools"
        tools: page.blenderTools
        onSwitched: (name, isOn) => page.switchTool(name, isOn)
    }

    ConnectorToolCard {
        title: "Desktop harness tools"
        tools: page.desktopTools
        onSwitched: (name, isOn) => page.switchTool(name, isOn)
    }

    ConnectorToolCard {
        title: "Browser control tools"
        tools: page.browserTools
        onSwitched: (name, isOn) => page.switchTool(name, isOn)
    }

    SettingsCard {
        visible: blenderTools.tools.length > 0
        title: "Blender MCP"

        SettingsNote { text: "Not used yet. Command is your local MCP launch line." }
        SettingsField {
            placeholderText: "MCP command or path (optional)"
            value: page.blenderCmd
            onEdited: text => page.editBlenderCmd(text)
        }
    }

    SettingsCard {
        title: "GitHub"

        SettingsNote { text: "“Open my GitHub” leads to your page there, if Brillhaven knows your name." }
        SettingsField {
            placeholderText: "Your name on GitHub"
            value: page.githubLogin
            onEdited: text => page.editGithubLogin(text)
        }
    }

    SettingsCard {
        title: "Installed skills"

        SettingsNote { text: "Skills discovered under ~/.grok/skills, ~/.agents/skills and ~/.codex/skills." }
        SkillRows { lines: page.skills }
        SettingsNote {
            text: page.skillsFooter
            size: 10
        }
        SettingsTextButton {
            text: "Refresh skill list"
            onClicked: page.refreshSkills()
        }
    }
}
