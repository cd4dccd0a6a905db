import QtQuick
import Brillhaven

/// A few words on one line. The setup doesn't follow the island's text scale.
IslandText {
    size: 12
    textScale: 1
    color: SetupPalette.textPrimary
}
