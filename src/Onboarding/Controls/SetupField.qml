import QtQuick
import Brillhaven

/// Shows `value`, and reports only what the user types.
IslandTextField {
    id: field

    required property string value

    width: parent?.width ?? 0
    padding: 12
    leftPadding: padding
    rightPadding: padding
    size: 14
    textScale: 1
    weight: Font.Normal
    color: SetupPalette.textPrimary
    placeholderTextColor: SetupPalette.textFaint
    background: SetupCardShape { isOn: field.activeFocus }
    Component.onCompleted: text = value
    onValueChanged: if (text !== value) text = value
}
