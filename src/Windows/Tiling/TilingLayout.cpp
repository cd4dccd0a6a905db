#include "Windows/Tiling/TilingLayout.h"

#include "Platform/Text.h"

#include <cmath>

using enum TilingLayout;

constexpr double gap = 8;
constexpr double mainShare = 0.55;

/// Cells of one size, row by row. The last row may not be full.
static QList<QRectF> cells(qsizetype count, const QRectF &area, qsizetype columns)
{
    const qsizetype rows = (count + columns - 1) / columns;
    const QSizeF step((area.width() + gap) / double(columns), (area.height() + gap) / double(rows));
    QList<QRectF> found;
    for (qsizetype index = 0; index < count; ++index) {
        const auto [row, column] = std::div(index, columns);
        found << QRectF(area.topLeft() + QPointF(step.width() * double(column), step.height() * double(row)),
                        step - QSizeF(gap, gap));
    }
    return found;
}

TilingLayout TilingLayouts::parse(const QString &word)
{
    constexpr struct
    {
        TilingLayout layout;
        std::array<QStringView, 9> otherWords;
    } table[] = {
        {Split,
         {u"split-screen", u"splitscreen", u"side-by-side", u"sidebyside", u"left-right", u"leftright", u"horizontal",
          u"lr", u"halves"}},
        {Vertical, {u"top-bottom", u"topbottom", u"stacked", u"stack", u"tb"}},
        {Grid, {u"quad", u"2x2", u"tiles"}},
        {Columns, {u"cols", u"column"}},
        {Rows, {u"row"}},
        {Triple, {u"master", u"main-side"}},
    };
    const QString lower = word.trimmed().toLower();
    for (const auto &[layout, otherWords] : table) {
        if (!lower.isEmpty() && Text::isAmong(lower, otherWords))
            return layout;
    }
    return Cases::fromRawValue<TilingLayout>(lower).value_or(Auto);
}

TilingLayout TilingLayouts::resolved(TilingLayout layout, qsizetype count)
{
    if (layout != Auto)
        return layout;
    return count <= 2 ? Split : count == 3 ? Triple : Grid;
}

QList<QRectF> TilingLayouts::tileRects(qsizetype count, const QRectF &area, TilingLayout layout)
{
    if (count <= 0)
        return {};
    if (layout == Vertical || layout == Rows)
        return cells(count, area, 1);
    if (layout == Grid)
        return cells(count, area, qsizetype(std::ceil(std::sqrt(count))));
    if (layout != Triple || count <= 2)
        return cells(count, area, count);
    const double mainWidth = area.width() * mainShare - gap / 2;
    return QList{QRectF(area.topLeft(), QSizeF(mainWidth, area.height()))}
    + cells(count - 1, area.adjusted(mainWidth + gap, 0, 0, 0), 1);
}
