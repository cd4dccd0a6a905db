import QtQuick
import Brillhaven

/// A masked field for a provider's key. Return saves it.
SettingsField {
    required property KeyField key

    value: key.draft
    isSecret: true
    monospaced: true
    onEdited: text => key.draft = text
    onSubmitted: key.save()
}
