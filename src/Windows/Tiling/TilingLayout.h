#pragma once

#include "Platform/Cases.h"

#include <QRectF>

enum class TilingLayout { Auto, Split, Vertical, Grid, Columns, Rows, Triple };
CASES(TilingLayout, {Auto, u"auto"}, {Split, u"split"}, {Vertical, u"vertical"}, {Grid, u"grid"}, {Columns, u"columns"},
      {Rows, u"rows"}, {Triple, u"triple"})

namespace TilingLayouts {

/// Any word that names none gives `Auto`.
TilingLayout parse(const QString &word);
/// `Auto` becomes the one that suits so many windows.
TilingLayout resolved(TilingLayout layout, qsizetype count);

/// One for each window, from the top left on. Here y grows downwards, as it does for windows.
QList<QRectF> tileRects(qsizetype count, const QRectF &area, TilingLayout layout);

} // namespace TilingLayouts
