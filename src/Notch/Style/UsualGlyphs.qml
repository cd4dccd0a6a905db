import QtQuick
import Brillhaven

/// The characters of replies and settings in their fonts, to be drawn once out of sight. For each new character Qt 6.4
/// copies all glyphs of the font that it has so far, which would hold up the first answer and the first page.
Item {
    Repeater {
        model: [{size: 12, weight: Font.DemiBold}, {size: 11.5}, {size: 11}, {size: 11, weight: Font.DemiBold},
                {size: 10}, {size: 10, weight: Font.Medium}, {size: 11, monospaced: true}]

        IslandText {
            required property var modelData

            text: "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789 .,:;!?'\"`()[]{}<>/\\|_-+=*&%$#@~^’“”–—…·•→✓"
            size: modelData.size
            weight: modelData.weight ?? Font.Normal
            monospaced: modelData.monospaced ?? false
            Accessible.ignored: true
        }
    }
}
