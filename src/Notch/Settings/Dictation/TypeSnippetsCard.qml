import QtQuick
import Brillhaven

SettingsCard {
    title: "Voice snippets"

    SettingsNote { text: "Say the trigger alone (full utterance) → paste the expansion. Exact match, case-insensitive." }

    SnippetEditorView {}
}
