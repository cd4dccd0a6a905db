import QtQuick
import Brillhaven

/// The text of the meters. Their columns have fixed widths, so at a large text scale it grows only as far as it fits.
IslandText {
    size: 9
    weight: Font.Medium
    monospaced: true
    color: IslandPalette.primaryInk
    fontSizeMode: Text.HorizontalFit
    minimumPixelSize: size
    verticalAlignment: Text.AlignVCenter
}
