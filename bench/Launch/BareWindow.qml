import QtQuick

Item {
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 210
        height: 32
        color: "#0c0c0e"
    }
}
