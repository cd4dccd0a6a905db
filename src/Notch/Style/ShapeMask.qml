import Qt5Compat.GraphicalEffects

/// Stands alone because the lint refuses every file with this import: its module lacks a description.
OpacityMask {}
