pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    VoicePage { id: page }

    SettingsCard {
        title: "Speech / TTS"

        SettingsNote {
            text: page.readiness
            size: 10
            weight: Font.Medium
            color: IslandPalette.textPrimary
        }

        SettingsChoiceList {
            items: page.engines
            selectedId: page.engine
            onSelected: id => page.chooseEngine(id)
        }

        SettingsLabel { text: "Spoken detail" }

        SettingsChoiceList {
            items: page.verbosities
            selectedId: page.verbosity
            onSelected: id => page.chooseVerbosity(id)
        }

        SettingsNote {
            text: "Default: Edge TTS (free). OpenAI needs a Platform sk-… key."
            size: 8
        }
    }

    SettingsCard {
        title: "Cloud voice sample"

        SettingsNote { text: page.sampleCaption }

        Grid {
            id: grid

            width: parent.width
            columns: 2
            spacing: 5

            Repeater {
                model: page.voices

                SettingsVoiceChip {
                    required property string modelData

                    objectName: "voice-" + modelData
                    width: (grid.width - grid.spacing) / 2
                    voice: modelData
                    selected: modelData === page.selectedVoice
                    playing: modelData === page.playingVoice
                    onPreviewed: page.previewVoice(modelData)
                    onChosen: page.chooseVoice(modelData)
                }
            }
        }

        SettingsNote {
            text: page.samplePhrase
            color: IslandPalette.textMuted
            maximumLineCount: 2
            elide: Text.ElideRight
        }
    }
}
