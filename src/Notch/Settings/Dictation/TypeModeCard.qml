import Brillhaven

/// What dictation does with the words that it hears.
SettingsCard {
    PressToTypePage { id: page }

    title: "Mode"

    SettingsChoiceList {
        items: page.modes
        selectedId: page.mode
        onSelected: id => page.selectMode(id)
    }
}
