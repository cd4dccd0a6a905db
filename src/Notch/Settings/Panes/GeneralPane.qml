import QtQuick
import Brillhaven

SettingsPane {
    SystemSettingsTab {}
}
