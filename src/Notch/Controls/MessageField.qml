import QtQuick
import Brillhaven

/// A field for a message. It grows with the words, and scrolls if it gets less room. Return sends; Shift+Return begins
/// a new line.
FocusScope {
    id: field

    required property string name ///< the `objectName` of the text inside
    required property string draft
    property alias placeholderText: placeholder.text
    property alias size: editor.size
    property alias textScale: editor.textScale
    property bool readOnly: false
    property alias cursorVisible: editor.cursorVisible
    property alias placeholderColor: placeholder.color
    readonly property real lineHeight: Math.ceil(editor.cursorRectangle.height)

    signal written(words: string)
    signal sent()

    function takeDraft() {
        if (editor.text === draft)
            return
        editor.text = draft
        editor.cursorPosition = editor.length
    }

    function write(letters: string) {
        editor.insert(editor.cursorPosition, letters)
    }

    function paste() {
        Pasteboard.explainPicture()
        editor.paste()
    }

    implicitHeight: Math.ceil(editor.contentHeight)
    onDraftChanged: takeDraft()

    Flickable {
        id: scroller

        function showCursor() {
            const cursor = editor.cursorRectangle
            const wanted = Math.max(Math.min(contentY, cursor.top), cursor.bottom - height)
            contentY = Math.max(0, Math.min(wanted, contentHeight - height))
        }

        anchors.fill: parent
        contentHeight: editor.contentHeight
        clip: interactive
        interactive: contentHeight > height + 1
        boundsBehavior: Flickable.StopAtBounds
        onHeightChanged: showCursor()

        SelectableText {
            id: editor

            function submit(event) {
                event.accepted = !(event.modifiers & Qt.ShiftModifier)
                if (event.accepted)
                    field.sent()
            }

            objectName: field.name
            width: scroller.width
            height: Math.max(contentHeight, scroller.height)
            focus: true
            activeFocusOnTab: true
            isEditable: true
            Accessible.role: Accessible.EditableText
            Accessible.name: placeholder.text
            Keys.onReturnPressed: event => submit(event)
            Keys.onEnterPressed: event => submit(event)
            Keys.onPressed: event => {
                if (event.matches(StandardKey.Paste))
                    Pasteboard.explainPicture()
                event.accepted = field.readOnly && event.key !== Qt.Key_Escape
            }
            Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            onTextChanged: {
                if (text !== field.draft)
                    field.written(text)
            }
            onCursorRectangleChanged: scroller.showCursor()
            Component.onCompleted: {
                field.takeDraft()
                cursorPosition = length // an earlier draft has left the cursor at the beginning
            }
        }
    }

    IslandText {
        id: placeholder

        width: field.width
        visible: editor.length === 0 && editor.preeditText === ""
        horizontalAlignment: editor.effectiveHorizontalAlignment // on the side of the cursor
        size: editor.size
        textScale: editor.textScale
        color: IslandPalette.cardFaintInk
        Accessible.ignored: true
    }
}
