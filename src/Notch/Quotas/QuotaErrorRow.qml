import QtQuick
import Brillhaven

/// A meter without a reading: what the user can do, and the reason below.
Item {
    id: row

    required property quotaLine line

    signal retry
    signal login
    signal hide
    signal copyLogin
    signal openAccount

    component Action: TextButton {
        height: 12
        size: 9
        textScale: 1 // larger buttons would push the name out
        weight: Font.Bold
        monospaced: true
    }

    height: reason.visible ? 24 : 12
    Accessible.role: Accessible.Grouping
    Accessible.name: line.help

    Item {
        id: words

        width: actions.x - 2
        height: 12

        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            name: "exclamationmark.triangle"
            size: 8
            textScale: 1
            color: IslandPalette.amber
        }

        QuotaText {
            id: name

            x: 12
            width: Math.min(implicitWidth, words.width - x)
            height: words.height
            text: row.line.name
            textScale: 1
            weight: Font.DemiBold
            color: IslandPalette.secondaryInk
        }

        HelpTip { text: row.line.help }
    }

    QuotaText {
        id: reason

        x: name.x
        y: words.height
        width: row.width - x
        height: 12
        visible: text !== ""
        text: row.line.shortError
        size: 8
        textScale: 1
        monospaced: false // monospaced, less of the reason would fit
        color: IslandPalette.faintInk

        HelpTip { text: row.line.help }
    }

    Row {
        id: actions

        anchors.right: parent.right
        spacing: row.line.accountLabel === "" ? 4 : 3

        Action {
            objectName: "action"
            text: row.line.isSignedOut ? "Login" : "Retry"
            color: row.line.isSignedOut ? IslandPalette.blue : IslandPalette.green
            help: row.line.actionHelp
            onClicked: row.line.isSignedOut ? row.login() : row.retry()
        }

        PlainButton {
            objectName: "copy"
            height: words.height
            visible: row.line.isSignedOut
            help: row.line.copyHint
            onClicked: row.copyLogin()
            contentItem: Symbol {
                name: "doc.on.doc"
                size: 8
                textScale: 1
                color: IslandPalette.secondaryInk
            }
        }

        Action {
            objectName: "hide"
            text: "Hide"
            color: IslandPalette.secondaryInk
            help: row.line.hideHelp
            onClicked: row.hide()
        }

        Action {
            objectName: "account"
            visible: text !== ""
            text: row.line.accountLabel
            help: row.line.accountHelp
            onClicked: row.openAccount()
        }
    }
}
