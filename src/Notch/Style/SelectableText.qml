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
    font.preferShaping: !monospaced // or "!=" would be drawn as one sign
    font.hintingPreference: monospaced ? Font.PreferNoHinting : Font.PreferVerticalHinting
    color: IslandPalette.ink
    selectionColor: IslandPalette.selection
    selectedTextColor: IslandPalette.ink
    textFormat: TextEdit.PlainText
    renderType: Text.NativeRendering
    wrapMode: TextEdit.Wrap
    tabStopDistance: 4 * 0.6 * font.pixelSize // four characters of code
    readOnly: !isEditable // never changed: a text that becomes editable asks the clipboard, whose owner may hang
    selectByMouse: true
    onTextChanged: if (isEditable) TextFitting.drawWhatIsInSight(textDocument)
    // Three clicks select a line with its break: pasted into some terminals, a command would run at once.
    onSelectedTextChanged: {
        if (readOnly && cursorPosition === selectionEnd && /[\n\u2029]/.test(getText(selectionEnd - 1, selectionEnd)))
            select(selectionStart, selectionEnd - 1)
    }
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
