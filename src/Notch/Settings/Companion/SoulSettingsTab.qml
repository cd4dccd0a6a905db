import QtQuick
import Brillhaven

SettingsColumn {
    id: tab

    /// What "Undo" brings back: `texts()`, then the id of their template.
    property var replaced: SettingsUIState.unfinished("replaced persona")
    property string templateTexts: String(SettingsUIState.unfinished("template texts"))

    function texts() {
        return [page.tagline, page.persona, page.ttsStyle, page.rivuderoExtras]
    }

    function applyTemplate(id) {
        if (templateTexts !== texts().join())
            replaced = [...texts(), page.templateId]
        page.applyTemplate(id)
        templateTexts = texts().join()
    }

    /// A second one takes back the first.
    function undo() {
        const [tagline, persona, ttsStyle, rivuderoExtras, template] = replaced
        replaced = [...texts(), page.templateId]
        page.applyTemplate(template)
        page.editTagline(tagline)
        page.editPersona(persona)
        page.editTtsStyle(ttsStyle)
        page.editRivuderoExtras(rivuderoExtras)
    }

    onReplacedChanged: SettingsUIState.keepUnfinished("replaced persona", replaced)
    onTemplateTextsChanged: SettingsUIState.keepUnfinished("template texts", [templateTexts])

    SoulPage { id: page }

    SettingsCard {
        title: "Template"

        SettingsChoiceList {
            items: page.templates
            selectedId: page.templateId
            onSelected: id => tab.applyTemplate(id)
        }
        Item {
            width: parent.width
            height: buttons.height

            SettingsButtonRow {
                id: buttons

                SettingsTextButton {
                    objectName: "resetToTemplate"
                    text: "Reset to template"
                    onClicked: tab.applyTemplate(page.templateId)
                }
                SettingsTextButton {
                    objectName: "undoTemplate"
                    visible: tab.replaced.length > 0
                    text: "Undo"
                    Accessible.description: "Brings back your texts"
                    onClicked: tab.undo()
                }
            }
            SettingsNote {
                anchors.verticalCenter: parent.verticalCenter
                text: "Live next turn"
                horizontalAlignment: Text.AlignRight
            }
        }
    }

    SettingsCard {
        title: "Tagline"

        SettingsField {
            name: "Tagline"
            placeholderText: "Your agent…"
            value: page.tagline
            onEdited: text => page.editTagline(text)
        }
    }

    SettingsCard {
        title: "System soul"

        SettingsEditor {
            objectName: "personaEditor"
            name: "System soul"
            value: page.persona
            leastHeight: 120
            mostHeight: 180
            onEdited: text => page.editPersona(text)
        }
    }

    SettingsCard {
        title: "Writing style"

        SettingsSwitch {
            text: "ASD-STE100 writing principles"
            detail: "When on, written LLM answers follow Simplified Technical English principles: short sentences, one idea each, active voice, plain words, no fluff. Does not replace the official STE dictionary."
            isOn: page.writesPlainly
            onSwitched: isOn => page.switchPlainWriting(isOn)
        }
        SettingsNote {
            text: page.writesPlainly ? "Injected into system prompts (chat, Rivudero, orchestrator). Live next turn." : ""
        }
    }

    SettingsCard {
        title: "Advanced voice style"

        SettingsLabel { text: "TTS instructions (OpenAI)" }
        SettingsEditor {
            objectName: "ttsStyleEditor"
            name: "TTS instructions (OpenAI)"
            value: page.ttsStyle
            leastHeight: 56
            mostHeight: 90
            onEdited: text => page.editTtsStyle(text)
        }
        SettingsLabel { text: "PTT extras" }
        SettingsEditor {
            objectName: "rivuderoExtrasEditor"
            name: "PTT extras"
            value: page.rivuderoExtras
            leastHeight: 48
            mostHeight: 80
            onEdited: text => page.editRivuderoExtras(text)
        }
    }
}
