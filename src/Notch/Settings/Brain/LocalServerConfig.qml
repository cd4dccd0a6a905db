import QtQuick
import Brillhaven

/// Where the chosen server is, on this machine or elsewhere, and its key. It stands below the list of providers.
SettingsColumn {
    spacing: 8

    LocalModelPage { id: page }

    SettingsDivider { padding: 3 }
    SettingsLabel { text: "Base URL" }
    LocalAddressField { source: page }
    SettingsLabel { text: "Optional API key" }
    LocalKeyField { source: page }
}
