import QtQuick
import Brillhaven

SettingsColumn {
    ModulesPage {
        id: page

        onRuleAdded: form.clear()
    }

    SettingsCard {
        title: "Email automations"

        SettingsNote { text: "When inbox mail matches filters, Brillhaven summarizes, drafts a reply, flags urgent, or hands off to a live agent. Drafts never auto-send." }
        SettingsSwitch {
            text: "Enable email automations"
            isOn: page.areAutomationsOn
            onSwitched: isOn => page.switchAutomations(isOn)
        }
        SettingsLabel { text: page.rulesTitle }
        EmailRuleRows {
            rules: page.rules
            onToggled: id => page.toggleRule(id)
            onDeleted: id => page.deleteRule(id)
        }
        EmailRuleForm {
            id: form

            actions: page.actions
            refusal: page.refusal
        }
        SettingsButtonRow {
            SettingsTextButton {
                text: "Add rule"
                color: IslandPalette.green
                onClicked: page.addRule(form.ruleName, form.sender, form.subject, form.action, form.instructions)
            }
            SettingsTextButton {
                text: "Scan now"
                onClicked: page.scanNow()
            }
        }
        SettingsColumn {
            visible: page.runLines.length > 0
            spacing: 4

            SettingsLabel { text: "Recent runs" }
            Repeater {
                model: page.runLines

                SettingsNote {
                    required property string modelData

                    text: modelData
                    maximumLineCount: 2
                    elide: Text.ElideRight
                }
            }
        }
        SettingsNote { text: page.scanNote }
        SettingsNote { text: "Reads Thunderbird's inbox, ~/Maildir or Evolution's." }
    }

    SettingsCard {
        title: "Companion portrait"

        SettingsSwitch {
            text: "Show face in expanded island"
            isOn: page.showsPortrait
            onSwitched: isOn => page.switchPortrait(isOn)
        }
    }
}
