import QtQuick
import Brillhaven

/// One line of foreign text, such as a project's name. It stays at the left even if its script runs from the right.
IslandText {
    horizontalAlignment: Text.AlignLeft
    maximumLineCount: 1
}
