import QtQuick
import Brillhaven

SettingsPane {
    PressToTypeSettingsTab {}
}
