pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    VoiceEngineStepPage { id: page }

    Repeater {
        // the number only: with the list itself, each change would make new cards, and lose the focus
        model: page.cards.length

        EngineCard {
            required property int index
            readonly property settingsModeItem item: page.cards[index]

            objectName: "engine-" + item.id
            text: item.title
            badge: item.badge
            detail: item.detail
            isOn: item.id === page.engine
            onClicked: page.chooseEngine(item.id)
        }
    }

    WhisperDownloadBlock {
        visible: page.engine === "whisper"
        page: page
    }

    ViriduSetupView { visible: page.engine === "viridu" }
    ParakeetSetupView { visible: page.engine === "parakeet" }

    SetupNote {
        visible: page.lacksParakeet
        text: "Parakeet is not installed. Choose System Speech or download Whisper to continue with a ready engine."
        color: SetupPalette.accentWarn
    }

    SetupNote {
        isNews: true
        text: page.downloadFailure
        color: SetupPalette.accentDanger
    }
}
