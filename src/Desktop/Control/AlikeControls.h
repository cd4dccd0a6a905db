#pragma once

#include "Platform/Facilities/Accessibility.h"

/// Controls with one label, as in each row of a list.
namespace AlikeControls {

/// The text in the row or box of each control, that is in the outermost box that holds no other of them; else what
/// stands beside it. Empty where there is none. Asks the controls' program: not for the main thread.
QStringList rowsOf(const Accessibility &accessibility, const QList<AccessibleElement> &alike, const QString &label);
/// The one that lies in the selected tab. Asks likewise.
std::optional<qsizetype> inFrontTab(const Accessibility &accessibility, const QList<AccessibleElement> &alike);

} // namespace AlikeControls
