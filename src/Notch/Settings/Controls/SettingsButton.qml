import QtQuick
import Brillhaven

/// A click takes the keys, so that a field has handed in its text before the button acts.
PlainButton {
    focusPolicy: Qt.StrongFocus
    hoverLight: 0.04
}
