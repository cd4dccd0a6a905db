import QtQuick
import QtQuick.Templates as T
import Brillhaven

T.TextField {
    id: field

    property real size: 11
    property real textScale: Typography.scale
    property int weight: Font.Medium
    property bool monospaced: false
    property string help
    property color fill: IslandPalette.white(0.08)
    property real radius: 6

    implicitWidth: 160
    implicitHeight: Math.ceil(placeholder.implicitHeight) + topPadding + bottomPadding
    padding: 4
    leftPadding: 6
    rightPadding: 6
    font.family: monospaced ? Typography.monospacedFamily : Typography.family
    font.pixelSize: Math.round(size * textScale)
    font.weight: weight
    font.preferShaping: !monospaced // shaping would draw "!=" as one sign
    font.hintingPreference: monospaced ? Font.PreferNoHinting : Font.PreferVerticalHinting
    color: IslandPalette.ink
    placeholderTextColor: IslandPalette.cardFaintInk
    selectionColor: IslandPalette.selection
    selectedTextColor: IslandPalette.ink
    verticalAlignment: TextInput.AlignVCenter
    renderType: Text.NativeRendering
    selectByMouse: true
    maximumLength: 0x7fffffff // the usual limit would silently cut a long paste
    Accessible.name: placeholderText || help
    Accessible.description: help
    onActiveFocusChanged: selectConcealed()
    // The release itself clears the selection.
    onReleased: Qt.callLater(selectConcealed) // qmllint disable
    onAccepted: selectConcealed()

    /// Nobody can mend what he can't read: the next key that is pasted takes its place.
    function selectConcealed() {
        if (activeFocus && echoMode === TextInput.Password)
            selectAll()
    }

    background: Rectangle {
        radius: field.radius
        color: field.fill

        InnerBorder {
            visible: field.activeFocus
            radius: field.radius
            lineColor: Qt.alpha(IslandPalette.blue, 0.7)
        }
    }

    IslandText {
        id: placeholder

        x: field.leftPadding
        width: field.width - field.leftPadding - field.rightPadding
        anchors.verticalCenter: parent.verticalCenter
        visible: field.length === 0 && field.preeditText === ""
        horizontalAlignment: field.effectiveHorizontalAlignment // on the side of the cursor
        text: field.placeholderText
        size: field.size
        textScale: field.textScale
        weight: field.weight
        monospaced: field.monospaced
        color: field.placeholderTextColor
        Accessible.ignored: true
    }

    HelpTip {
        text: field.help
        isSuppressed: field.activeFocus
    }
}
