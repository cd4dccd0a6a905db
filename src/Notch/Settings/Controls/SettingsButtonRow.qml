import QtQuick
import Brillhaven

/// Buttons beside each other.
Flow {
    width: parent?.width ?? 0
    spacing: 12
}
