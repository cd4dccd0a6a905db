import QtQuick
import Brillhaven

SetupCardShape {
    property alias text: label.text

    width: Math.ceil(label.implicitWidth) + 14
    height: Math.ceil(label.implicitHeight) + 6
    radius: 3

    SetupCaption {
        id: label

        anchors.centerIn: parent
        weight: Font.DemiBold
        color: SetupPalette.textPrimary
    }
}
