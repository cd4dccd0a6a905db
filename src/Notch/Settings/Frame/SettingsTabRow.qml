import QtQuick
import Brillhaven

SettingsButton {
    id: row

    required property string symbol
    required property bool isSelected

    height: 32
    radius: 8
    fill: Qt.alpha(IslandPalette.accentInfo, isSelected ? 0.22 : 0)
    spokenRole: Accessible.PageTab
    Accessible.selected: isSelected
    Component.onCompleted: focus = isSelected

    Symbol {
        x: 10
        anchors.verticalCenter: parent.verticalCenter
        width: 16
        name: row.symbol
        size: 11
        textScale: 1
        color: row.isSelected ? IslandPalette.accentInfo : IslandPalette.textMuted
    }

    SettingsText {
        x: 34
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - x - 10
        text: row.text
        textScale: 1
        weight: row.isSelected ? Font.DemiBold : Font.Medium
        color: row.isSelected ? IslandPalette.textPrimary : IslandPalette.textMuted
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: Math.round(0.85 * size)
        Accessible.ignored: true
    }
}
