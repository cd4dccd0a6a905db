pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A few large alternatives beside each other. A press on the chosen one is reported too.
Row {
    id: cards

    /// A list of `SettingsModeItem`.
    required property var items
    required property string selectedId

    readonly property real cardHeight: {
        let highest = 88
        for (let index = 0; index < children.length; ++index)
            highest = Math.max(highest, children[index].implicitHeight)
        return highest
    }

    signal selected(string id)

    width: parent?.width ?? 0
    spacing: 8

    Repeater {
        id: repeater

        model: cards.items.length

        SettingsButton {
            id: card

            required property int index
            readonly property var item: cards.items[index] ?? {id: "", title: ""}
            readonly property bool isSelected: item.id === cards.selectedId

            objectName: "mode-" + item.id
            width: Math.floor((cards.width + cards.spacing) / repeater.count - cards.spacing)
            height: cards.cardHeight
            implicitHeight: detail.y + detail.height + (badge.visible ? 14 + badge.height : 6) + 12
            text: item.title
            radius: 12
            fill: isSelected ? Qt.alpha(IslandPalette.accentInfo, 0.16) : IslandPalette.cardFill
            borderColor: isSelected ? Qt.alpha(IslandPalette.accentInfo, 0.55)
                                    : IslandPalette.faded(IslandPalette.cardStroke, 0.7)
            borderWidth: isSelected ? 1.5 : 1
            spokenRole: Accessible.RadioButton
            Accessible.description: detail.text
            spokenChecked: isSelected
            onClicked: cards.selected(item.id)

            SettingsText {
                id: title

                x: 12
                y: 12
                width: parent.width - 24
                text: card.text
                size: 12
                weight: Font.DemiBold
                Accessible.ignored: true
            }

            SettingsNote {
                id: detail

                x: 12
                y: title.y + title.height + 6
                width: title.width
                text: card.item.detail ?? ""
                size: 10
                maximumLineCount: 3
                elide: Text.ElideRight
                Accessible.ignored: true
            }

            Rectangle {
                id: badge

                x: 12
                y: parent.height - height - 12
                width: Math.ceil(badgeText.width) + 16
                height: Math.ceil(badgeText.height) + 6
                visible: badgeText.text !== ""
                radius: height / 2
                color: card.isSelected ? Qt.alpha(IslandPalette.accentInfo, 0.85) : IslandPalette.white(0.08)

                SettingsText {
                    id: badgeText

                    anchors.centerIn: parent
                    text: card.item.badge ?? ""
                    size: 9
                    weight: Font.DemiBold
                    color: card.isSelected ? IslandPalette.textOnAccent : IslandPalette.textSecondary
                }
            }
        }
    }
}
