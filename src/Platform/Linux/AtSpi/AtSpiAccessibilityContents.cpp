/*
 * Reads the contents of other programs' elements over AT-SPI: texts with their parts, the
 * paragraphs before or after one, and the filled cells of a sheet. Where many answers are needed,
 * one loop asks and a later one reads, so that the waiting overlaps. For a sheet, cellsOnScreen
 * finds the rows in view by probing points, and cellsAround starts from such a list to add
 * headings and the rows above and below. Both read a row through filledCells, over a range of
 * columns from columnsAround.
 */
#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"

#include "Platform/Linux/AtSpi/AtSpiCall.h"

#include <numeric>

using namespace Qt::StringLiterals;

constexpr int mostHeadings = 5; ///< the rows at a sheet's beginning that may have them

QList<AccessibleContent> AtSpiAccessibility::contents(const QList<AccessibleElement> &elements) const
{
    struct Asked
    {
        AtSpiCall text, parts, attributes;
    };
    const QDBusConnection line = bus();
    QList<Asked> asked;
    for (const AccessibleElement &element : elements) {
        asked << Asked{AtSpiCall::method(line, element, "Text.GetText", {0, -1}),
                       AtSpiCall::method(line, element, "Accessible.GetChildren"),
                       AtSpiCall::method(line, element, "Accessible.GetAttributes")};
    }
    QList<AccessibleContent> all;
    // Gives one entry for each element in the order asked, so that a caller can pair the two lists
    // by index.
    for (const auto &[text, parts, attributesCall] : std::as_const(asked)) {
        const auto attributes = attributesCall.attributes();
        // The roles are compared word by word: "banner navigation" counts as navigation,
        // "navigation-bar" does not.
        all << AccessibleContent{text.value().toString(), parts.elements(), attributes.value(u"display"_s),
                                 attributes.value(u"xml-roles"_s).split(u' ').contains("navigation"_L1)};
    }
    return all;
}

QList<std::pair<AccessibleElement, QString>> AtSpiAccessibility::paragraphsFrom(const AccessibleElement &paragraph,
                                                                                Towards side,
                                                                                qsizetype mostCharacters) const
{
    // Ends the walk even if the program's relations run in a circle, or if empty paragraphs use up
    // no characters.
    constexpr qsizetype most = 1000;
    const QDBusConnection line = bus();
    const auto next = [&](const AccessibleElement &from) {
        return AtSpiCall::method(line, from, "Accessible.GetRelationSet")
            .related(side == Towards::Start ? AtSpiCall::FlowsFrom : AtSpiCall::FlowsTo);
    };
    QList<std::pair<AccessibleElement, QString>> found;
    // The budget is tested before a paragraph is read, and no paragraph is cut. With 100
    // characters, two paragraphs of 60 leave 40 and then -20, so both are returned. The given
    // paragraph is left out, and the nearest comes first, also towards the start.
    for (auto at = next(paragraph); at && found.size() < most && mostCharacters > 0; at = next(*at)) {
        found.emplace_back(*at, AtSpiCall::method(line, *at, "Text.GetText", {0, -1}).value().toString());
        mostCharacters -= found.constLast().second.size();
    }
    return found;
}

std::optional<AccessibleElement> AtSpiAccessibility::cell(const AccessibleElement &sheet, int row, int column) const
{
    return AtSpiCall::method(bus(), sheet, "Table.GetAccessibleAt", {row, column}).element();
}

/// Those that aren't empty. Asks for all of a row at once; of more, a busy program would not answer in time.
static QList<AccessibleCell> filledCells(const QDBusConnection &line, const AccessibleElement &sheet, int row,
                                         const QList<int> &columns)
{
    QList<AtSpiCall> cells;
    for (const int column : columns)
        cells << AtSpiCall::method(line, sheet, "Table.GetAccessibleAt", {row, column});
    // The column is kept with its questions because columns without an element drop out here, and
    // the indexes of the two lists then no longer match.
    QList<std::tuple<int, AtSpiCall, AtSpiCall>> asked;
    for (qsizetype index = 0; index < cells.size(); ++index) {
        if (const auto cell = cells[index].element())
            asked.emplace_back(columns[index], AtSpiCall::property(line, *cell, "Accessible.Name"),
                               AtSpiCall::method(line, *cell, "Text.GetText", {0, -1}));
    }
    QList<AccessibleCell> filled;
    for (const auto &[column, address, text] : std::as_const(asked)) {
        // A cell with nothing but spaces or line breaks counts as empty, because simplified()
        // removes them. The cell's accessible name serves as its address.
        if (const QString content = text.value().toString().simplified(); !content.isEmpty())
            filled << AccessibleCell{row, column, address.value().toString(), content};
    }
    return filled;
}

/// What was filled in last has often moved a row's first cells out of view, which tell whose row it is. Notes beside a
/// table may have no heading, or go on below its end.
static QList<int> columnsAround(int left, int right)
{
    constexpr int mostAside = 25;
    const int first = std::max(0, left - mostAside);
    // Ends before right + mostAside: 3 and 10 give the columns 0 to 34, and 40 and 50 give 15 to
    // 74.
    QList<int> columns(right + mostAside - first);
    std::iota(columns.begin(), columns.end(), first);
    return columns;
}

QList<AccessibleCell> AtSpiAccessibility::cellsOnScreen(const AccessibleElement &sheet) const
{
    constexpr uint onScreen = 0;
    // Points are probed this far inside the sheet's corners, and this far below the last cell to
    // land in the next row.
    constexpr int edge = 5;
    constexpr int mostRows = 100, mostColumns = 60;
    const QDBusConnection line = bus();
    const QRect area = AtSpiCall::method(line, sheet, "Component.GetExtents", {onScreen}).rectangle();
    const auto cellAt = [&](int x, int y) {
        return AtSpiCall::method(line, sheet, "Component.GetAccessibleAtPoint", {x, y, onScreen}).element();
    };
    // The cell's index in the sheet is turned into a column (x) and a row (y) by the table itself.
    const auto placeOf = [&](const std::optional<AccessibleElement> &cell) -> std::optional<QPoint> {
        const QVariant index =
            cell ? AtSpiCall::method(line, *cell, "Accessible.GetIndexInParent").value() : QVariant();
        if (!index.isValid())
            return {};
        const AtSpiCall column = AtSpiCall::method(line, sheet, "Table.GetColumnAtIndex", {index.toInt()});
        const AtSpiCall row = AtSpiCall::method(line, sheet, "Table.GetRowAtIndex", {index.toInt()});
        return QPoint(column.value().toInt(), row.value().toInt());
    };
    const int right = area.right() - edge, bottom = area.bottom() - edge;
    const auto first = placeOf(cellAt(area.left() + edge, area.top() + edge));
    const auto last = placeOf(cellAt(right, bottom));
    // Without a cell at both corners the range of columns is unknown, so nothing is read.
    if (!first || !last)
        return {};

    // A very wide view is cut: with first column 2 and last column 90, the right end is 62, and
    // the columns 0 to 86 are asked for.
    const QList<int> columns = columnsAround(first->x(), std::min(last->x(), first->x() + mostColumns));
    QList<AccessibleCell> shown;
    // Down the screen, not by number: a filter hides rows in between.
    for (int y = area.top() + edge, count = 0; y <= bottom && count < mostRows; ++count) {
        const auto cell = cellAt(right, y);
        const auto place = placeOf(cell);
        if (!place)
            break;
        shown << filledCells(line, sheet, place->y(), columns);
        // The next point comes from this cell's own height. With y at 105 and a cell from 100 to
        // 119, it is 124, inside the row that begins at 120.
        const int below =
            AtSpiCall::method(line, *cell, "Component.GetExtents", {onScreen}).rectangle().bottom() + edge;
        if (below <= y) // no answer in time
            break;
        y = below;
    }
    return shown;
}

AccessibleCells AtSpiAccessibility::cellsAround(const AccessibleElement &sheet,
                                                const QList<AccessibleCell> &shown) const
{
    constexpr int mostRows = 200, mostWideRows = 50, mostEmptyRows = 10;
    if (shown.isEmpty())
        return {};
    // Relies on `shown` being in the order of the screen, as cellsOnScreen returns it.
    const int first = shown.constFirst().row, last = shown.constLast().row;
    const auto [left, right] = std::ranges::minmax(shown, {}, &AccessibleCell::column);
    const QList<int> nearby = columnsAround(left.column, right.column);
    // Keeps the headings apart from the rows in view: if the first of these is row 3, only rows 0
    // to 2 are read as headings, and none if it is row 0.
    const int top = std::min(mostHeadings, first);
    QList<AccessibleCell> around;
    for (int row = 0; row < top; ++row)
        around << filledCells(bus(), sheet, row, nearby);
    // To look at all of them in each row of a long sheet would take many seconds.
    QList<int> columns;
    for (const AccessibleCell &cell : shown + around) {
        if (!columns.contains(cell.column))
            columns << cell.column;
    }
    std::ranges::sort(columns);
    // Becomes false as soon as something may have been left out: columns to the left of `nearby`,
    // a filled row that is hidden, or rows beyond the limit.
    bool isAll = nearby.constFirst() == 0 && last - first < mostRows;
    // A filter hides rows between those in view, and fixed headings stand above rows from far below.
    for (int row = first; isAll && row < last; ++row) {
        isAll = std::ranges::find(shown, row, &AccessibleCell::row) != shown.end()
            || filledCells(bus(), sheet, row, columns).isEmpty();
    }
    const auto filledFrom = [&](int row, int step) {
        QList<QList<AccessibleCell>> rows;
        // Ten empty rows in a row count as the end of the table and leave isAll as it is. Upwards
        // the search also ends at `top`, since the headings above were read already.
        for (int empty = 0; row >= top && empty < mostEmptyRows; row += step) {
            if (rows.size() == mostRows) {
                isAll = false;
                break;
            }
            rows << filledCells(bus(), sheet, row, rows.size() < mostWideRows ? nearby : columns);
            empty = rows.constLast().isEmpty() ? empty + 1 : 0;
        }
        // Going up collects the nearest row first, so the list is turned to run down the sheet
        // like the others.
        if (step < 0)
            std::ranges::reverse(rows);
        return rows;
    };
    for (const auto &rows : {filledFrom(first - 1, -1), filledFrom(last + 1, 1)}) {
        for (const QList<AccessibleCell> &row : rows)
            around << row;
    }
    return {around, isAll};
}
