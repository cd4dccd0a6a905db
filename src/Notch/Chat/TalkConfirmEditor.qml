import QtQuick
import Brillhaven

/// The spoken line, to be corrected before it is sent.
SpacedText {
    id: editor

    required property DictationController dictation

    function submit(event) {
        event.accepted = !(event.modifiers & Qt.ShiftModifier)
        if (event.accepted)
            dictation.confirmApproval()
    }

    objectName: "talkConfirmEditor"
    isEditable: true
    activeFocusOnTab: true
    Accessible.role: Accessible.EditableText
    Accessible.name: "Edit Talk transcript"
    Accessible.description: "Return sends it"

    onTextChanged: if (activeFocus && text !== dictation.approvalDraft) dictation.approvalDraft = text
    Keys.onReturnPressed: event => submit(event)
    Keys.onEnterPressed: event => submit(event)
    Component.onCompleted: {
        text = dictation.approvalDraft
        cursorPosition = length
        forceActiveFocus()
    }

    Connections {
        target: editor.dictation

        function onApprovalDraftChanged() { editor.text = editor.dictation.approvalDraft }
    }
}
