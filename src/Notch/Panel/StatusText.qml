import QtQuick
import Brillhaven

/// The status line. It runs from the left, even if it begins with a name that runs from the right.
IslandText {
    required property string message

    readonly property string leftToRightMark: "\u200E"

    text: message === "" ? "" : leftToRightMark + message
    size: 9
    Accessible.name: message
}
