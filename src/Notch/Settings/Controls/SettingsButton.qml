import QtQuick
import Brillhaven

/// A click moves the focus to the button, so that a field hands in its text before the button acts.
PlainButton {
    focusPolicy: Qt.StrongFocus
    hoverLight: 0.04
}
