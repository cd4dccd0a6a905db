import QtQuick
import Brillhaven

/// A title and a footer around content that has its own card.
SettingsColumn {
    id: section

    property string title
    property string footer
    default property alias content: body.data

    spacing: 7

    SettingsHeader { text: section.title }

    SettingsColumn {
        id: body

        spacing: section.spacing
    }

    SettingsNote {
        text: section.footer
        leftPadding: 2
        rightPadding: 2
    }
}
