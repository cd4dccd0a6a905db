import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// Several lines of text. Like a `SettingsField`, it shows `value` and reports what the user does.
Flickable {
    id: editor

    required property string value
    /// Tells a screen reader what is edited.
    required property string name
    required property real leastHeight
    required property real mostHeight

    property bool isBeingTyped: false
    property bool isReporting: false

    signal edited(string text)

    function showValue() {
        if (!isBeingTyped && area.text !== value)
            area.text = value
    }

    width: parent?.width ?? 0
    height: Math.max(leastHeight, Math.min(mostHeight, area.implicitHeight))
    interactive: contentHeight > height
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    T.ScrollBar.vertical: IslandScrollBar {}
    Component.onCompleted: showValue()
    // a long text must not move aside to show its cursor, which would hide its last letters
    onContentXChanged: contentX = 0
    onValueChanged: {
        if (!isReporting)
            isBeingTyped = false
        showValue()
    }

    T.TextArea.flickable: T.TextArea {
        id: area

        implicitHeight: contentHeight + topPadding + bottomPadding
        padding: 6
        rightPadding: 12 // room for the scroll bar
        font.family: Typography.monospacedFamily
        font.pixelSize: Math.round(10 * Typography.scale)
        font.preferShaping: false // shaping would draw "!=" as one sign
        font.hintingPreference: Font.PreferNoHinting
        color: IslandPalette.ink
        selectionColor: IslandPalette.selection
        selectedTextColor: IslandPalette.ink
        textFormat: TextEdit.PlainText
        wrapMode: TextEdit.Wrap
        renderType: Text.NativeRendering
        selectByMouse: true
        activeFocusOnTab: true
        Accessible.name: editor.name
        // Also called for a text that `showValue` has set, which is not to be reported.
        onTextChanged: {
            if (!activeFocus || (text === editor.value && !editor.isBeingTyped))
                return
            editor.isBeingTyped = editor.isReporting = true
            editor.edited(text)
            editor.isReporting = false
        }
        onActiveFocusChanged: {
            if (activeFocus)
                return
            editor.isBeingTyped = false
            editor.showValue()
        }
        Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
        Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)

        background: Rectangle {
            radius: 6
            color: IslandPalette.white(0.06)

            InnerBorder {
                visible: area.activeFocus
                radius: 6
                lineColor: Qt.alpha(IslandPalette.blue, 0.7)
            }
        }
    }
}
