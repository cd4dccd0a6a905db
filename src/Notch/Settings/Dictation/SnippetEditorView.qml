import QtQuick
import Brillhaven

ReplacementEditor {
    rows: page.rows
    caption: page.caption
    spokenName: "trigger"
    writtenName: "expansion"
    leastSpokenWidth: 100
    showsTriggers: true
    onRemoved: id => page.remove(id)

    function add(spoken: string, written: string): string {
        page.add(spoken, written)
        return ""
    }

    SnippetEditorPage { id: page }
}
