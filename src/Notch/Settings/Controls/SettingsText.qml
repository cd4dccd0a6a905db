import QtQuick
import Brillhaven

/// Text of the settings. It ignores the text scale, so that the page stands still while that is changed.
IslandText {
    textScale: 1
    color: IslandPalette.textPrimary
}
