import QtQuick
import Brillhaven

/// A title with a card below.
SettingsColumn {
    id: card

    property string title
    default property alias content: body.content

    spacing: 7
    Accessible.role: Accessible.Grouping
    Accessible.name: title

    SettingsHeader { text: card.title }

    SettingsGroupedCard {
        id: body

        spacing: 8
        verticalPadding: 12
    }
}
