pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// Selectable text of a reply; Ctrl+A selects the whole reply. Links open with a click, or with Tab and Return.
SelectableText {
    id: view

    required property ChatBodyModel answer
    required property chatSection section
    readonly property bool isInSelectedAnswer: answer.isSelected
    property string chosenLink
    /// Also left under the last line, where the padding takes it away.
    readonly property real lineSpacing: 2
    readonly property real codeGround: 4 ///< beyond the code, above and below

    /// Selects the next link in that direction. False if there is none.
    function chooseLink(direction: int): bool {
        const links = Array.from(writer.links())
        const chosen = chosenLink ? links.findIndex(link => link.start === selectionStart) : -1
        const link = links[chosen < 0 && direction < 0 ? links.length - 1 : chosen + direction]
        chosenLink = link?.url ?? ""
        if (link)
            select(link.start, link.end)
        return link !== undefined
    }

    objectName: "replyText"
    horizontalAlignment: Text.AlignLeft
    bottomPadding: (writer.code[writer.code.length - 1]?.y === length ? codeGround : 0) - lineSpacing
    activeFocusOnTab: writer.hasLinks || activeFocus
    Accessible.description: chosenLink ? "Return opens " + chosenLink : ""

    Component.onCompleted: {
        writer.writeInto(textDocument)
        if (isInSelectedAnswer)
            selectAll()
    }
    onIsInSelectedAnswerChanged: {
        if (isInSelectedAnswer)
            selectAll()
        else if (!activeFocus)
            deselect()
    }
    onSelectedTextChanged: if (activeFocus && selectionEnd - selectionStart < length) answer.isSelected = false
    onActiveFocusChanged: if (!activeFocus) answer.isSelected = false
    onLinkActivated: link => writer.open(link)
    onFocusChanged: {
        chosenLink = ""
        if (focus && !tip.hovered)
            chooseLink(1)
    }
    Keys.onTabPressed: event => event.accepted = chooseLink(1)
    Keys.onBacktabPressed: event => event.accepted = chooseLink(-1)
    Keys.onPressed: event => {
        event.accepted = true
        if (event.matches(StandardKey.SelectAll))
            return answer.isSelected = true
        if (event.matches(StandardKey.Copy) && answer.isSelected)
            return answer.copy()
        if (event.matches(StandardKey.Copy) && selectionStart < selectionEnd)
            return writer.copy(selectionStart, selectionEnd)
        event.accepted = chosenLink !== "" && (event.key === Qt.Key_Return || event.key === Qt.Key_Enter)
        if (event.accepted && !event.isAutoRepeat)
            writer.open(chosenLink)
    }

    ChatDocument {
        id: writer

        section: view.section
    }

    // The ground beneath each block of code.
    Repeater {
        model: writer.code.length

        Rectangle {
            required property int index
            readonly property point block: writer.code[index] ?? Qt.point(0, 0)
            readonly property rect start: placeOf(block.x, view.width, view.contentHeight)
            readonly property rect end: placeOf(block.y, view.width, view.contentHeight)

            /// `width` and `height` are unused; they make a binding follow the view's size.
            function placeOf(position: int, width: real, height: real): rect { return view.positionToRectangle(position) }

            z: -1
            y: start.y - view.codeGround
            width: view.width
            height: end.y + end.height - start.y + 2 * view.codeGround
            radius: 6
            color: IslandPalette.white(0.07)
        }
    }

    ContextMenuArea {
        menu: ContextMenu {
            id: menu

            property int start
            property int end

            Component.onCompleted: { // an open menu takes the focus, and the text then forgets its selection
                start = view.selectionStart
                end = view.selectionEnd
            }

            ContextMenuItem {
                text: "Copy"
                onTriggered: {
                    const place = view.positionAt(menu.x, menu.y)
                    const code = Array.from(writer.code).find(block => block.x <= place && place <= block.y)
                    if (menu.start < menu.end && !view.isInSelectedAnswer)
                        writer.copy(menu.start, menu.end)
                    else if (code)
                        writer.copy(code.x, code.y)
                    else
                        view.answer.copy()
                }
            }
        }
    }

    HelpTip {
        id: tip

        text: view.hoveredLink || view.chosenLink
        hasKeys: view.chosenLink !== ""
        cursorShape: view.hoveredLink ? Qt.PointingHandCursor : Qt.IBeamCursor
    }
}
