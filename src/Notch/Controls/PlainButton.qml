import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// What all buttons share: keys, focus ring, accessible name and help. Give it a `contentItem`.
T.AbstractButton {
    id: button

    property string help
    property string tip: help ///< what is shown of it
    property color fill: "transparent"
    property color borderColor: "transparent"
    property real borderWidth: 0
    property real radius: 4
    /// How much white is laid over `fill` under the pointer.
    property real hoverLight: 0.07
    /// In place of an `Accessible.role`.
    property int spokenRole: checkable ? Accessible.CheckBox : Accessible.Button
    /// In place of `Accessible.checked`, which Qt sets back to `checked` whenever a screen reader appears.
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
    // A button that is disabled for a while gets the keys back from Qt, but not its ring.
    onVisualFocusChanged: lostRing = !visualFocus && !enabled
    onEnabledChanged: if (enabled && lostRing && activeFocus) focusReason = Qt.TabFocusReason
    onPressed: HelpTips.dismiss() // or it would cover what the press brings up

    // Not the keys that a field inside the button passes on.
    Keys.onPressed: event => {
        event.accepted = activeFocus && (event.key === Qt.Key_Return || event.key === Qt.Key_Enter)
        if (event.accepted && !event.isAutoRepeat)
            clicked()
    }

    background: Rectangle {
        radius: button.radius
        color: button.hovered && button.enabled ? Qt.tint(button.fill, IslandPalette.white(button.hoverLight))
                                                : button.fill

        // A rectangle's own border would take the place of the fill, not lie on it.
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

    // With a pointer handler of its own, a button would take every mouse button for the left one.
    Item {
        anchors.fill: parent

        HelpTip {
            text: button.tip
            standsBeside: button.width > 120
            hasKeys: button.visualFocus
        }
    }
}
