import QtQuick
import QtQuick.Templates as T
import Brillhaven

/// The terms of browser control. Return accepts them; closing the sheet in any other way doesn't.
Popover {
    id: sheet

    required property string body

    signal accepted()

    /// False for the first second: a key or click until then was meant for something that stood there before.
    property bool takesYes: false

    function accept() {
        if (!takesYes)
            return;
        close()
        accepted()
    }

    y: -60
    width: 420
    height: 380
    padding: 20
    onClosed: takesYes = false
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutside

    Item {
        anchors.fill: parent
        focus: true
        Keys.onReturnPressed: event => { if (!event.isAutoRepeat) sheet.accept() }
        Keys.onEnterPressed: event => { if (!event.isAutoRepeat) sheet.accept() }

        Timer {
            interval: 1000
            running: sheet.opened
            onTriggered: sheet.takesYes = true
        }
        SettingsText {
            id: title

            text: "Browser control terms"
            size: 14
            weight: Font.Bold
        }
        Flickable {
            anchors { top: title.bottom; bottom: agree.top; topMargin: 12; bottomMargin: 12 }
            width: parent.width
            contentHeight: terms.height
            boundsBehavior: Flickable.StopAtBounds
            clip: true
            T.ScrollBar.vertical: IslandScrollBar {}

            SettingsNote {
                id: terms

                rightPadding: 10
                text: sheet.body
                size: 11
                color: IslandPalette.textPrimary
            }
        }
        SettingsTextButton {
            anchors.verticalCenter: agree.verticalCenter
            text: "Cancel"
            onClicked: sheet.close()
        }
        SettingsCapsuleButton {
            id: agree

            anchors { right: parent.right; bottom: parent.bottom }
            enabled: sheet.takesYes
            text: "Accept & enable"
            onClicked: sheet.accept()
        }
    }
}
