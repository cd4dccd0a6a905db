pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The one row of the dictation's overlay. Its window has a fixed size, so it does not follow the text scale.
DictationBulgeShape {
    id: bulge

    property string line: " "
    /// Without one, the pip is of faint ink.
    property color pipColor: "transparent"
    property bool isRecording
    property bool isBusy
    property bool notchExpanded

    height: Math.max(16, Math.ceil(label.height)) + 14
    color: notchExpanded ? Qt.alpha(IslandPalette.deepInk, 0.97) : "black"

    Repeater {
        model: 3

        StatusDot {
            required property int index

            anchors.centerIn: pip
            visible: bulge.isRecording
            size: 7 + 2 * index
            color: Qt.alpha(pip.color, 0.14)
        }
    }

    StatusDot {
        id: pip

        x: 12
        anchors.verticalCenter: parent.verticalCenter
        size: 5
        color: bulge.pipColor.a > 0 ? bulge.pipColor : IslandPalette.secondaryInk
        opacity: bulge.isRecording ? 1 : 0.55
    }

    IslandText {
        id: label

        objectName: "dictationLine"
        anchors.left: pip.right
        anchors.right: spinner.visible ? spinner.left : close.left
        anchors.margins: 7
        anchors.verticalCenter: parent.verticalCenter
        text: bulge.line
        size: 10
        textScale: 1
        weight: Font.Medium
        color: Qt.alpha(IslandPalette.ink, 0.88)
        wrapMode: Text.Wrap
        maximumLineCount: 2
    }

    Spinner {
        id: spinner

        anchors.right: close.left
        anchors.rightMargin: 7
        anchors.verticalCenter: parent.verticalCenter
        width: 10
        height: 10
        visible: bulge.isBusy
    }

    // Only a picture: all clicks go through the window.
    StatusDot {
        id: close

        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        size: 16
        color: IslandPalette.white(0.1)

        Symbol {
            anchors.centerIn: parent
            name: "xmark"
            size: 8
            textScale: 1
            color: IslandPalette.secondaryInk
        }
    }
}
