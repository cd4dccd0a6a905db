import QtQuick
import Brillhaven

/// Lets the lower edge of a scrolled area fade out while there is more below.
Rectangle {
    required property Flickable area

    parent: area
    y: area.height - height
    width: area.width
    height: 24
    visible: !area.atYEnd
    gradient: Gradient {
        GradientStop { position: 0; color: Qt.alpha(IslandPalette.deepInk, 0) }
        GradientStop { position: 1; color: IslandPalette.deepInk }
    }
}
