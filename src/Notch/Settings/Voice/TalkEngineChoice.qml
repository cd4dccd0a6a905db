import QtQuick
import Brillhaven

/// The speech engine that talk shares with press-to-type, and whether it is ready.
SettingsColumn {
    id: choice

    property real statusSize: 11
    property color statusColor: IslandPalette.textSecondary

    spacing: 8

    TypeEnginePage { id: page }

    SettingsChoiceList {
        items: page.engines
        selectedId: page.engine
        onSelected: id => page.selectEngine(id)
    }

    ParakeetSetupView { visible: page.engine === "parakeet" }
    ViriduSetupView {
        id: setup

        visible: page.engine === "viridu"
    }

    SettingsNote {
        text: setup.visible && !setup.isReady ? "" : page.modelStatus
        size: choice.statusSize
        weight: Font.Medium
        color: choice.statusColor
    }
}
