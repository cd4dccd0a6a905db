import QtQuick
import Brillhaven

/// The settings inside the island: the rail of tabs, and the chosen tab under its header.
Item {
    SettingsPaneChrome { id: settingsFrame }

    // A click beside all controls takes the focus from a field, which then hands in its text.
    MouseArea {
        anchors.fill: parent
        onPressed: forceActiveFocus()
    }

    SettingsTabRail {
        width: 110
        height: parent.height
        frame: settingsFrame
    }

    Rectangle {
        x: 118
        y: 2
        width: 1
        height: parent.height - 4
        color: IslandPalette.white(0.06)
    }

    SettingsPageHeader {
        id: header

        x: 133
        width: parent.width - x - 4
        frame: settingsFrame
    }

    SettingsTabContent {
        x: 119
        y: header.height + 10
        width: parent.width - x
        height: Math.max(0, parent.height - y)
        frame: settingsFrame
    }
}
