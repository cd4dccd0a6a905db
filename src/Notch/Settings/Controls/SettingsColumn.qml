import QtQuick

/// Cards, or anything else, below each other. Like all controls that make a row, it is as wide as its parent.
Column {
    width: parent?.width ?? 0
    spacing: 10
}
