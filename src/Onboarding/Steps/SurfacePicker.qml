import QtQuick
import Brillhaven

SetupCard {
    id: card

    required property string title
    required property var options
    required property string value

    signal selected(string id)

    padding: 10
    trailing: SettingsPicker {
        width: 180
        radius: 2
        items: card.options
        selectedId: card.value
        Accessible.name: card.title
        onSelected: id => card.selected(id)
    }

    SetupText {
        text: card.title
        weight: Font.DemiBold
    }
}
