import QtQuick

/// Diduri as the 3D face first shows her. It comes with the program's code, so that it is there in a window's first frame.
Image {
    /// Round.
    required property bool compact

    source: visible ? (compact ? "head.png" : "portrait.png") : ""
    mipmap: true
}
