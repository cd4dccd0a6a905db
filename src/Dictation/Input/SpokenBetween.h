#pragma once

#include "Dictation/Input/FocusedField.h"

/// Where a dictation began: its text goes between these, whatever the user writes around them meanwhile.
struct SpokenBetween
{
    FocusedField paragraph;
    QString before, after;
    /// Of an empty paragraph in LibreOffice; without a path for the first. There Return puts the new one above it.
    std::optional<AccessibleElement> above = {};

    static SpokenBetween at(const FocusedField &paragraph, const QString &text, TextRange selection);
    FocusedField paragraphNow() const;
    /// What stood before the place or behind it tells where that is in the paragraph's text now.
    std::optional<qsizetype> locationIn(const QString &text) const;
};
