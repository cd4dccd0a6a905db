import QtQuick

Rectangle {
    property real size: 6

    implicitWidth: size
    implicitHeight: size
    radius: size / 2
}
