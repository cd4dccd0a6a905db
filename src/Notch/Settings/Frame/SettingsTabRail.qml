pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

Item {
    id: rail

    required property SettingsPaneChrome frame

    SettingsHeader {
        id: caption

        leftPadding: 10
        bottomPadding: 6
        text: "SETTINGS"
        textScale: 1
        font.letterSpacing: 0
    }

    // A little larger than its rows, which need room for their focus ring.
    Flickable {
        x: -2
        y: caption.height
        width: parent.width + 4
        height: Math.max(0, footer.y - y)
        contentHeight: rows.height + 4
        interactive: contentHeight > height
        clip: interactive
        boundsBehavior: Flickable.StopAtBounds

        Column {
            id: rows

            x: 2
            y: 2
            width: rail.width
            spacing: 2
            Accessible.role: Accessible.PageTabList
            Accessible.name: "Settings"

            Repeater {
                model: rail.frame.tabs

                SettingsColumn {
                    id: entry

                    required property settingsTab modelData

                    spacing: 2

                    SettingsHeader {
                        leftPadding: 10
                        topPadding: 8
                        bottomPadding: 2
                        text: entry.modelData.groupHeader
                        size: 8
                        textScale: 1
                        opacity: 0.85
                        font.letterSpacing: 0
                    }

                    SettingsTabRow {
                        objectName: "tab-" + entry.modelData.id
                        width: rail.width
                        text: entry.modelData.title
                        symbol: entry.modelData.symbol
                        isSelected: entry.modelData.id === rail.frame.tab
                        onClicked: SettingsUIState.selectTab(entry.modelData.id)
                    }
                }
            }
        }
    }

    SettingsColumn {
        id: footer

        y: parent.height - height
        topPadding: 6
        bottomPadding: 2
        spacing: 6

        Rectangle {
            x: 4
            width: parent.width - 8
            height: 1
            color: IslandPalette.white(0.06)
        }

        SettingsButton {
            id: quit

            objectName: "quit"
            width: parent.width
            horizontalPadding: 10
            verticalPadding: 4
            text: "Quit Brillhaven"
            radius: 6
            onClicked: rail.frame.quit()

            contentItem: SettingsText {
                text: quit.text
                size: 10
                textScale: 1
                weight: Font.Medium
                color: Qt.alpha(IslandPalette.accentDanger, 0.9)
                Accessible.ignored: true
            }
        }

        SettingsNote {
            leftPadding: 10
            text: "Brillhaven " + rail.frame.appVersionLabel
            textScale: 1
            weight: Font.Medium
            monospaced: true
        }
    }
}
