import QtQuick
import Brillhaven

/// The status line. It is an English sentence, also when it begins with a name that is read from the right.
IslandText {
    required property string message

    readonly property string leftToRightMark: "\u200E"

    text: message === "" ? "" : leftToRightMark + message
    size: 9
    Accessible.name: message
}
