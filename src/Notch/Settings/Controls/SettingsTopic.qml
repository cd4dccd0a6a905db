import QtQuick
import Brillhaven

/// The name under which texts elsewhere send the user to the cards below it.
SettingsText {
    leftPadding: 2
    size: 13
    weight: Font.DemiBold
    color: IslandPalette.textSecondary
    Accessible.role: Accessible.Heading
}
