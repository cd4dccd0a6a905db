import QtQuick
import Brillhaven

/// The spoken line, to be corrected before it is sent.
SelectableText {
    id: editor

    required property DictationController dictation
    readonly property real lineSpacing: 2.5

    function submit(event) {
        event.accepted = !(event.modifiers & Qt.ShiftModifier)
        if (event.accepted)
            dictation.confirmApproval()
    }

    objectName: "talkConfirmEditor"
    size: 11.5
    weight: Font.Medium
    bottomPadding: -lineSpacing
    isEditable: true
    activeFocusOnTab: true
    Accessible.role: Accessible.EditableText
    Accessible.name: "Edit Talk transcript"
    Accessible.description: "Return sends it"

    onTextChanged: {
        TextFitting.spaceLines(textDocument, lineSpacing)
        if (activeFocus && text !== dictation.approvalDraft)
            dictation.approvalDraft = text
    }
    Keys.onReturnPressed: event => submit(event)
    Keys.onEnterPressed: event => submit(event)
    Component.onCompleted: {
        text = dictation.approvalDraft
        TextFitting.spaceLines(textDocument, lineSpacing)
        cursorPosition = length
        forceActiveFocus()
    }

    Connections {
        target: editor.dictation

        function onApprovalDraftChanged() { editor.text = editor.dictation.approvalDraft }
    }
}
