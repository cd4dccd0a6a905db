import Qt5Compat.GraphicalEffects

/// In a file of its own because the lint refuses every file with this import: its module lacks a description.
OpacityMask {}
