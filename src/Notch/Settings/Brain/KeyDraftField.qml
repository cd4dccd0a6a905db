import QtQuick
import Brillhaven

/// Takes a provider's key, masked. Return saves it.
SettingsField {
    required property KeyField key

    value: key.draft
    isSecret: true
    monospaced: true
    onEdited: text => key.draft = text
    onSubmitted: key.save()
}
