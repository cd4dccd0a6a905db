import QtQuick

/// Buttons beside each other.
Flow {
    width: parent?.width ?? 0
    spacing: 12
}
