pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Pairs of a spoken text and its replacement, above the fields for another pair.
SettingsColumn {
    id: editor

    /// Its rows are of `ReplacementRow`.
    required property KeyedListModel rows
    required property string caption
    required property string spokenName
    required property string writtenName
    required property real leastSpokenWidth
    property bool showsTriggers: false
    property string removeHelp

    property string refusal

    signal removed(string id)

    /// Adds a pair. Answers with the reason if that is refused.
    function add(spoken: string, written: string): string { return "" }

    spacing: 8

    Repeater {
        model: editor.rows

        Item {
            id: row

            required property replacementRow item

            width: editor.width
            height: 14

            SettingsText {
                id: spoken

                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(Math.ceil(implicitWidth), row.width / 2)
                text: row.item.spoken
                size: 10
                weight: editor.showsTriggers ? Font.Bold : Font.Normal
                monospaced: editor.showsTriggers
                color: editor.showsTriggers ? IslandPalette.textPrimary : IslandPalette.textMuted
            }

            Symbol {
                id: arrow

                x: spoken.width + 6
                anchors.verticalCenter: parent.verticalCenter
                name: "arrow.right"
                size: 8
                color: IslandPalette.textFaint
            }

            SettingsText {
                x: arrow.x + arrow.width + 6
                anchors.verticalCenter: parent.verticalCenter
                width: trash.x - x - 6
                text: row.item.written
                size: 10
                color: editor.showsTriggers ? IslandPalette.textMuted : IslandPalette.textPrimary
            }

            NotchIconButton {
                id: trash

                objectName: "remove-" + row.item.spoken
                anchors.right: parent.right
                anchors.verticalCenter: parent.verticalCenter
                systemName: "trash"
                text: "Remove " + row.item.spoken
                help: editor.removeHelp
                diameter: 20
                fill: "transparent"
                color: IslandPalette.textFaint
                onClicked: {
                    if (activeFocus) // the button vanishes with its row, and would lose the focus
                        nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
                    editor.removed(row.item.id)
                }
            }
        }
    }

    SettingsNote { text: editor.caption }

    Row {
        id: draft

        property string spoken
        property string written
        readonly property real fieldsWidth: editor.width - add.width - 2 * spacing

        function keep() {
            editor.refusal = ""
            SettingsUIState.keepUnfinished(editor.spokenName, [spoken, written])
        }

        function submit() {
            if (!add.enabled)
                return
            spokenField.forceActiveFocus() // the emptied fields disable the button, which would lose the focus
            const refusal = editor.add(spoken, written)
            if (refusal === "")
                spoken = written = ""
            editor.refusal = refusal
        }

        spacing: 6
        Component.onCompleted: [spoken = "", written = ""] = SettingsUIState.unfinished(editor.spokenName)
        onSpokenChanged: keep()
        onWrittenChanged: keep()

        SettingsField {
            id: spokenField

            objectName: "spokenField"
            width: Math.max(editor.leastSpokenWidth, Math.round(draft.fieldsWidth * 0.4))
            placeholderText: editor.spokenName
            value: draft.spoken
            onEdited: text => draft.spoken = text
            onSubmitted: draft.submit()
        }

        SettingsField {
            objectName: "writtenField"
            width: draft.fieldsWidth - spokenField.width
            placeholderText: editor.writtenName
            value: draft.written
            onEdited: text => draft.written = text
            onSubmitted: draft.submit()
        }

        SettingsBorderedButton {
            id: add

            objectName: "add"
            anchors.verticalCenter: parent.verticalCenter
            text: "Add"
            enabled: draft.spoken.trim() !== "" && draft.written.trim() !== ""
            onClicked: draft.submit()
        }
    }

    SettingsNote {
        objectName: "refusal"
        visible: text !== ""
        text: editor.refusal
    }
}
