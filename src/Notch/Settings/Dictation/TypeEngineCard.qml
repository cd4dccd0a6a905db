import QtQuick
import Brillhaven

SettingsCard {
    title: "Type engine"

    TypeEnginePage { id: enginePage }

    ParakeetSetupView { visible: enginePage.engine === "parakeet" }
    ViriduSetupView {
        id: setup

        visible: enginePage.engine === "viridu"
    }

    SettingsNote { text: setup.visible && !setup.isReady ? "" : enginePage.modelStatus }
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
