import QtQuick
import Brillhaven

/// Plain text that wraps, and that the user can select and copy.
TextEdit {
    property real size: 11
    property real textScale: Typography.scale
    property int weight: Font.Normal
    property bool monospaced: false
    property bool isEditable: false

    font.family: monospaced ? Typography.monospacedFamily : Typography.family
    font.pixelSize: Math.round(size * textScale)
    font.weight: weight
    font.preferShaping: !monospaced // shaping would draw "!=" as one sign
    font.hintingPreference: monospaced ? Font.PreferNoHinting : Font.PreferVerticalHinting
    color: IslandPalette.ink
    selectionColor: IslandPalette.selection
    selectedTextColor: IslandPalette.ink
    textFormat: TextEdit.PlainText
    renderType: Text.NativeRendering
    wrapMode: TextEdit.Wrap
    tabStopDistance: 4 * 0.6 * font.pixelSize // four characters of code
    readOnly: !isEditable // must never change: a text that becomes editable asks the clipboard's owner, which may hang
    selectByMouse: true
    onTextChanged: if (isEditable) TextFitting.drawWhatIsInSight(textDocument)
    // Takes the line break out of a selection by three clicks: pasted into some terminals, the command would run at
    // once.
    onSelectedTextChanged: {
        if (readOnly && cursorPosition === selectionEnd && /[\n\u2029]/.test(getText(selectionEnd - 1, selectionEnd)))
            select(selectionStart, selectionEnd - 1)
    }
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
