import QtQuick
import Brillhaven

Rectangle {
    id: shape

    property bool isOn: false

    radius: 2
    color: SetupPalette.cardFill

    InnerBorder {
        radius: shape.radius
        lineColor: shape.isOn ? SetupPalette.accentLive : SetupPalette.hairline
        lineWidth: 1
    }
}
