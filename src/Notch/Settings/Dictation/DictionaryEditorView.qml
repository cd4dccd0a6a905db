import QtQuick
import Brillhaven

ReplacementEditor {
    rows: page.rows
    caption: page.caption
    spokenName: "heard"
    writtenName: "replace with"
    leastSpokenWidth: 120
    removeHelp: "Remove"
    add: (find, replace) => page.add(find, replace)
    onRemoved: id => page.remove(id)

    DictionaryEditorPage { id: page }
}
