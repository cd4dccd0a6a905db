import QtQuick
import Brillhaven

ReplacementEditor {
    rows: page.rows
    caption: page.caption
    spokenName: "trigger"
    writtenName: "expansion"
    leastSpokenWidth: 100
    showsTriggers: true
    add: (trigger, expansion) => {
        page.add(trigger, expansion)
        return ""
    }
    onRemoved: id => page.remove(id)

    SnippetEditorPage { id: page }
}
