import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// What all buttons share: keys, focus ring, accessible name and help. It needs a `contentItem`.
T.AbstractButton {
    id: button

    property string help
    property string tip: help ///< the part of `help` that is shown
    property color fill: "transparent"
    property color borderColor: "transparent"
    property real borderWidth: 0
    property real radius: 4
    /// How much white is laid over `fill` under the pointer.
    property real hoverLight: 0.07
    /// To be set in place of `Accessible.role`.
    property int spokenRole: checkable ? Accessible.CheckBox : Accessible.Button
    /// To be set in place of `Accessible.checked`, which Qt sets back to `checked` whenever a screen reader appears.
    property bool spokenChecked: checked
    property bool lostRing: false

    implicitWidth: Math.ceil(implicitContentWidth + leftPadding + rightPadding)
    implicitHeight: Math.ceil(implicitContentHeight + topPadding + bottomPadding)
    focusPolicy: Qt.TabFocus
    hoverEnabled: true
    opacity: !enabled ? 0.5 : down ? 0.75 : 1
    Accessible.name: text || help
    Accessible.description: help
    Accessible.checked: spokenChecked
    Accessible.onCheckedChanged: Accessible.checked = spokenChecked
    onSpokenCheckedChanged: Accessible.checked = spokenChecked
    // Qt gives the focus back to a button that was disabled for a while, but not the ring.
    onVisualFocusChanged: lostRing = !visualFocus && !enabled
    onEnabledChanged: if (enabled && lostRing && activeFocus) focusReason = Qt.TabFocusReason
    onPressed: HelpTips.dismiss() // the help would cover what the press opens

    // `activeFocus` excludes keys that a field inside the button passes on.
    Keys.onPressed: event => {
        event.accepted = activeFocus && (event.key === Qt.Key_Return || event.key === Qt.Key_Enter)
        if (event.accepted && !event.isAutoRepeat)
            clicked()
    }

    background: Rectangle {
        radius: button.radius
        color: button.hovered && button.enabled ? Qt.tint(button.fill, IslandPalette.white(button.hoverLight))
                                                : button.fill

        // A rectangle's own border would replace the fill instead of lying on it.
        InnerBorder {
            radius: button.radius
            lineColor: button.borderColor
            lineWidth: button.borderWidth
        }

        FocusRing {
            visible: button.visualFocus
            innerRadius: button.radius
        }
    }

    // The handler needs an item of its own: directly in a button, it would make every mouse button count as the left
    // one.
    Item {
        anchors.fill: parent

        HelpTip {
            text: button.tip
            standsBeside: button.width > 120
            hasKeys: button.visualFocus
        }
    }
}
