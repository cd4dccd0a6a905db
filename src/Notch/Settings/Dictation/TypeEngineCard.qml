import QtQuick
import Brillhaven

SettingsCard {
    title: "Type engine"

    TypeEnginePage { id: enginePage }

    ViriduSetupView { visible: enginePage.engine === "viridu" }
    ParakeetSetupView { visible: enginePage.engine === "parakeet" }

    SettingsNote { text: enginePage.modelStatus }
    SettingsNote { text: "Language: English (en)" }

    SettingsChoiceList {
        items: enginePage.engines
        selectedId: enginePage.engine
        onSelected: id => enginePage.selectEngine(id)
    }

    WhisperModelBlock {
        visible: enginePage.engine === "whisper"
        page: enginePage
    }
}
