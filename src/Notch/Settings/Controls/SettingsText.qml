import QtQuick
import Brillhaven

/// The settings don't follow the text scale, so the page stands still while that is changed.
IslandText {
    textScale: 1
    color: IslandPalette.textPrimary
}
