import QtQuick
import Brillhaven

SettingsStatusRow {
    id: row

    signal checkWanted

    dotColor: IslandActivity.brainAccent

    SettingsTextButton {
        objectName: "check"
        text: "Check"
        color: IslandPalette.accentLive
        verticalPadding: 2
        Accessible.description: "Whether the brain answers"
        onClicked: row.checkWanted()
    }
}
