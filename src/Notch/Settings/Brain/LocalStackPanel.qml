pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    id: panel

    spacing: 8

    LocalStackPage { id: page }

    Row {
        spacing: 6

        SettingsText {
            text: page.memoryLine
            size: 10
            monospaced: true
            color: IslandPalette.textSecondary
        }

        SettingsText {
            text: page.memoryNeed
            size: 10
            monospaced: true
            color: page.isMemoryEnough ? IslandPalette.green : IslandPalette.amber
        }
    }

    Rectangle {
        width: panel.width
        height: advice.height + 16
        visible: page.recommendation !== ""
        radius: 8
        color: IslandPalette.white(0.05)

        SettingsColumn {
            id: advice

            x: 8
            y: 8
            width: parent.width - 16
            spacing: 3

            SettingsText {
                width: parent.width
                text: page.recommendation
                size: 10
                weight: Font.DemiBold
                elide: Text.ElideMiddle
            }

            SettingsNote { text: page.reason }
        }
    }

    Repeater {
        model: page.runtimeCount

        Row {
            id: row

            required property int index
            readonly property runtimeRow runtime: page.runtimes[index]

            spacing: 6

            StatusDot {
                anchors.verticalCenter: parent.verticalCenter
                color: row.runtime.online ? IslandPalette.green
                                          : row.runtime.installed ? IslandPalette.amber : IslandPalette.faintInk
            }

            SettingsText {
                width: 110
                text: row.runtime.title
                size: 10
                weight: Font.DemiBold
            }

            SettingsText {
                id: detail

                anchors.verticalCenter: parent.verticalCenter
                width: panel.width - x
                text: row.runtime.detail
                size: 9
                monospaced: true
                color: IslandPalette.textSecondary

                HelpTip { text: detail.truncated ? detail.text : "" }
            }
        }
    }

    SettingsButtonRow {
        SettingsCapsuleButton {
            objectName: "launchLLM"
            enabled: !page.isBusy
            text: page.isBusy ? "…" : "Launch LLM"
            Accessible.name: "Launch LLM"
            onClicked: page.launchLLM()
        }

        SettingsTextButton {
            objectName: "stopLLM"
            text: "Stop"
            color: IslandPalette.red
            onClicked: page.stop()
        }

        SettingsTextButton {
            objectName: "startAll"
            enabled: !page.isBusy
            text: "Start all"
            onClicked: page.startAll()
        }
    }

    SettingsTextButton {
        text: "Refresh"
        color: IslandPalette.textMuted
        onClicked: page.refresh()
    }

    SettingsNote {
        id: outcome

        objectName: "lastAction"
        text: page.lastAction
        monospaced: true
        color: IslandPalette.textSecondary
        maximumLineCount: 2
        elide: Text.ElideRight

        HelpTip { text: outcome.truncated ? outcome.text : "" }
    }
}
