import QtQuick
import Brillhaven

/// A heading to which texts elsewhere refer, such as "Advanced › Guardrails".
SettingsText {
    leftPadding: 2
    size: 13
    weight: Font.DemiBold
    color: IslandPalette.textSecondary
    Accessible.role: Accessible.Heading
}
