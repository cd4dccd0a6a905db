pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brillhaven

SettingsColumn {
    spacing: 8

    EdgeVoicePage { id: page }

    SettingsLabel { text: "Edge voice" }

    SettingsText {
        width: parent.width
        text: page.selectedLine
        size: 9
        weight: Font.Medium
        color: IslandPalette.textMuted
    }

    Grid {
        id: favorites

        width: parent.width
        columns: Math.max(1, Math.floor((width + spacing) / (88 + spacing)))
        spacing: 4

        Repeater {
            model: page.favorites.length

            EdgeVoiceCapsule {
                required property int index
                readonly property settingsChoice choice: page.favorites[index]

                objectName: "favorite-" + choice.id
                width: (favorites.width + favorites.spacing) / favorites.columns - favorites.spacing
                horizontalPadding: 8
                shrinks: true
                text: choice.title
                isSelected: choice.id === page.storedVoice
                onClicked: page.choose(choice.id)
            }
        }
    }

    Row {
        spacing: 6

        Repeater {
            model: page.genders.length

            EdgeVoiceCapsule {
                required property int index
                readonly property settingsChoice choice: page.genders[index]

                objectName: "gender-" + choice.id
                text: choice.title
                isSelected: choice.id === page.gender
                onClicked: page.showGender(choice.id)
            }
        }
    }

    SettingsField {
        objectName: "edgeVoiceQuery"
        placeholderText: "Filter name / locale…"
        value: page.query
        onEdited: text => page.search(text)
    }

    SettingsNote {
        objectName: "edgeVoiceCount"
        text: page.countLine
        size: 8
        weight: Font.Medium
    }

    ListView {
        id: list

        objectName: "edgeVoices"
        width: parent.width
        height: Math.min(220, count * 47)
        spacing: 1
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: page.voices
        T.ScrollBar.vertical: IslandScrollBar {}

        delegate: SettingsChoiceRow {
            required property int index
            required property var modelData

            width: list.width
            height: 46
            choice: modelData
            hasLine: index > 0 && !isSelected && page.voices[index - 1]?.id !== page.storedVoice
            isSelected: modelData.id === page.storedVoice
            onClicked: page.chooseAndPreview(modelData.id)
        }
    }
}
