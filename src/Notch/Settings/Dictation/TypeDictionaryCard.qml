import QtQuick
import Brillhaven

SettingsCard {
    title: "Custom dictionary"

    SettingsNote { text: "Add a find → replace. Applied after speech-to-text." }

    DictionaryEditorView {}
}
