import QtQuick
import Brillhaven

/// A line from outside. It stays at the left also if it is written from the right, beside what it belongs to.
IslandText {
    horizontalAlignment: Text.AlignLeft
    maximumLineCount: 1
}
