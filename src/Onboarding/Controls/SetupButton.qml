import QtQuick
import Brillhaven

/// A filled button.
SetupTextButton {
    horizontalPadding: 12
    verticalPadding: 6
    color: SetupPalette.buttonInk
    fill: SetupPalette.textPrimary
    opacity: !enabled ? 0.55 : down ? 0.75 : 1
}
