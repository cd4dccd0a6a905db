import QtQuick
import Brillhaven

/// A card that is one button.
PlainButton {
    id: button

    default property alias content: card.content
    property alias leading: card.leading
    property alias trailing: card.trailing
    property alias card: card
    property string detail
    property bool isOn: false

    width: parent?.width ?? 0
    height: card.height
    radius: 2
    hoverLight: 0.02
    Accessible.description: detail
    spokenChecked: isOn

    SetupCard {
        id: card

        z: -2 // beneath the light of the pointer
        isOn: button.isOn
        alignsTop: true
    }
}
