import QtQuick
import Brillhaven

/// The pages of one tab, below each other.
SettingsColumn {
    required property SettingsPaneChrome frame
}
