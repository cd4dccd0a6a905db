import QtQuick
import Brillhaven

SettingsStatusRow {
    required property KeyField key

    dotColor: key.isOK ? IslandPalette.systemGreen : IslandPalette.systemOrange
    text: key.label
    color: IslandPalette.textPrimary
}
