import QtQuick
import Brillhaven

/// A word on a capsule. With a green or blue `fill`, set `color` to deep ink.
TextButton {
    weight: Font.Bold
    color: IslandPalette.ink
    fill: IslandPalette.white(0.1)
    radius: height / 2
    hoverLight: 0.07
    horizontalPadding: 10
    verticalPadding: 6
}
