#pragma once

#include "Platform/Cases.h"

#include <QRectF>

enum class TilingLayout { Auto, Split, Vertical, Grid, Columns, Rows, Triple };
CASES(TilingLayout, {Auto, u"auto"}, {Split, u"split"}, {Vertical, u"vertical"}, {Grid, u"grid"}, {Columns, u"columns"},
      {Rows, u"rows"}, {Triple, u"triple"})

namespace TilingLayouts {

/// `Auto` for any word that names no layout.
TilingLayout parse(const QString &word);
/// `Auto` becomes the layout that suits so many windows.
TilingLayout resolved(TilingLayout layout, qsizetype count);

/// A rectangle for each window, from the top left on. Here y grows downwards, as it does for windows.
QList<QRectF> tileRects(qsizetype count, const QRectF &area, TilingLayout layout);

} // namespace TilingLayouts
