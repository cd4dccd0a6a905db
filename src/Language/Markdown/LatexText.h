#pragma once

#include <QString>

/// Formulas as models write them for a typesetter.
namespace LatexText {

/// In signs that any font has: `\frac{n(n+1)}{2}` is "n(n+1)/2", and `x^2 \leq \alpha` is "x² ≤ α".
QString readable(const QString &formula);

} // namespace LatexText
