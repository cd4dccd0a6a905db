import Brillhaven

/// What becomes of the words that were heard.
SettingsCard {
    PressToTypePage { id: page }

    title: "Mode"

    SettingsChoiceList {
        items: page.modes
        selectedId: page.mode
        onSelected: id => page.selectMode(id)
    }
}
