import QtQuick
import Brillhaven

SettingsStatusRow {
    id: row

    required property bool isHealthy

    signal checkWanted

    dotColor: isHealthy ? IslandPalette.accentLive : IslandPalette.accentWarn

    SettingsTextButton {
        objectName: "check"
        text: "Check"
        color: IslandPalette.accentLive
        verticalPadding: 2
        Accessible.description: "Whether the brain answers"
        onClicked: row.checkWanted()
    }
}
