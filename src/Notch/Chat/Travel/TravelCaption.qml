import QtQuick
import Brillhaven

IslandText {
    size: 9
    weight: Font.DemiBold
    color: IslandPalette.cardFaintInk
}
