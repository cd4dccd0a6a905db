import QtQuick
import Brillhaven

/// The spoken line, to be corrected before it is sent.
SpacedText {
    id: editor

    required property DictationController dictation

    objectName: "talkConfirmEditor"
    readOnly: false
    activeFocusOnTab: true
    Accessible.role: Accessible.EditableText
    Accessible.name: "Edit Talk transcript"
    Accessible.description: "Return sends it"

    onTextChanged: if (activeFocus && text !== dictation.approvalDraft) dictation.approvalDraft = text
    Keys.onReturnPressed: dictation.confirmApproval()
    Keys.onEnterPressed: dictation.confirmApproval()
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
