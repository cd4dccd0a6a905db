import QtQuick
import Brillhaven

ReplacementEditor {
    rows: page.rows
    caption: page.caption
    spokenName: "heard"
    writtenName: "replace with"
    leastSpokenWidth: 120
    removeHelp: "Remove"
    onRemoved: id => page.remove(id)

    function add(spoken: string, written: string): string { return page.add(spoken, written) }

    DictionaryEditorPage { id: page }
}
