import QtQuick
import Brillhaven

/// Where the trip begins or ends. A new place never overwrites what the user is typing.
Column {
    id: end

    required property string title
    required property string place
    required property bool isResolved
    readonly property alias draft: field.text

    signal committed(text: string)

    spacing: 4
    onPlaceChanged: if (!field.activeFocus) field.text = place
    Component.onCompleted: field.text = place

    TravelCaption { text: end.title }

    IslandTextField {
        id: field

        objectName: "travel" + end.title
        width: end.width
        padding: 6
        leftPadding: 8
        radius: 8
        weight: Font.DemiBold
        placeholderText: "City or code"
        color: end.isResolved ? IslandPalette.ink : IslandPalette.amber
        fill: IslandPalette.white(activeFocus ? 0.1 : 0.06)
        Accessible.name: end.title
        onAccepted: end.committed(text)
        onActiveFocusChanged: {
            if (!activeFocus) {
                end.committed(text)
                text = end.place
            }
        }
    }
}
