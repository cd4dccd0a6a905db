import QtQuick
import Brillhaven

/// Text of the settings.
IslandText {
    color: IslandPalette.textPrimary
}
