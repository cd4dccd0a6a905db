import QtQuick
import Brillhaven

PlainButton {
    id: row

    required property int number
    required property bool isCurrent
    required property bool isDone

    width: parent?.width ?? 0
    height: 36
    enabled: isCurrent || isDone
    opacity: 1
    radius: 0
    fill: IslandPalette.white(isCurrent ? 0.06 : 0)
    hoverLight: 0.03
    Accessible.name: text + (isCurrent ? ", current" : isDone ? ", visited" : "")

    Rectangle {
        width: 2
        height: row.height
        visible: row.isCurrent
        color: SetupPalette.accentLive
    }

    Row {
        x: 10
        anchors.verticalCenter: parent.verticalCenter
        spacing: 12

        SetupCaption {
            anchors.verticalCenter: parent.verticalCenter
            text: String(row.number).padStart(2, "0")
            weight: Font.Normal
            color: row.isCurrent ? SetupPalette.accentLive : SetupPalette.textMuted
            Accessible.ignored: true
        }

        SetupText {
            text: row.text
            weight: row.isCurrent ? Font.Medium : Font.Normal
            color: row.isCurrent ? SetupPalette.textPrimary : SetupPalette.textMuted
            Accessible.ignored: true
        }
    }

    Symbol {
        x: row.width - 10 - width
        anchors.verticalCenter: parent.verticalCenter
        visible: row.isDone
        name: "checkmark"
        size: 9
        textScale: 1
        color: SetupPalette.accentLive
    }
}
