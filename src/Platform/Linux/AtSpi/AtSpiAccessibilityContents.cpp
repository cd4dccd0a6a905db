#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"

#include "Platform/Linux/AtSpi/AtSpiCall.h"

using namespace Qt::StringLiterals;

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
    for (const auto &[text, parts, attributesCall] : std::as_const(asked)) {
        const auto attributes = attributesCall.attributes();
        all << AccessibleContent{text.value().toString(), parts.elements(), attributes.value(u"display"_s),
                                 attributes.value(u"xml-roles"_s).split(u' ').contains("navigation"_L1)};
    }
    return all;
}

std::optional<AccessibleElement> AtSpiAccessibility::cell(const AccessibleElement &sheet, int row, int column) const
{
    return AtSpiCall::method(bus(), sheet, "Table.GetAccessibleAt", {row, column}).element();
}

QList<AccessibleCell> AtSpiAccessibility::cellsOnScreen(const AccessibleElement &sheet) const
{
    constexpr uint onScreen = 0;
    constexpr int edge = 5;
    constexpr int mostRows = 100, mostColumns = 60;
    const QDBusConnection line = bus();
    const QRect area = AtSpiCall::method(line, sheet, "Component.GetExtents", {onScreen}).rectangle();
    const auto placeOfCellAt = [&](QPoint point) -> std::optional<QPoint> {
        const auto cell =
            AtSpiCall::method(line, sheet, "Component.GetAccessibleAtPoint", {point.x(), point.y(), onScreen})
                .element();
        const QVariant index =
            cell ? AtSpiCall::method(line, *cell, "Accessible.GetIndexInParent").value() : QVariant();
        if (!index.isValid())
            return {};
        const AtSpiCall column = AtSpiCall::method(line, sheet, "Table.GetColumnAtIndex", {index.toInt()});
        const AtSpiCall row = AtSpiCall::method(line, sheet, "Table.GetRowAtIndex", {index.toInt()});
        return QPoint(column.value().toInt(), row.value().toInt());
    };
    const auto first = placeOfCellAt(area.topLeft() + QPoint(edge, edge));
    const auto last = placeOfCellAt(area.bottomRight() - QPoint(edge, edge));
    if (!first || !last)
        return {};

    QList<AccessibleCell> shown;
    for (int row = first->y(); row <= std::min(last->y(), first->y() + mostRows); ++row) {
        // Row by row: a busy program would not answer all questions in time.
        QList<AtSpiCall> cells;
        for (int column = first->x(); column <= std::min(last->x(), first->x() + mostColumns); ++column)
            cells << AtSpiCall::method(line, sheet, "Table.GetAccessibleAt", {row, column});
        QList<std::pair<AtSpiCall, AtSpiCall>> asked;
        for (const AtSpiCall &call : std::as_const(cells)) {
            if (const auto cell = call.element())
                asked.emplace_back(AtSpiCall::property(line, *cell, "Accessible.Name"),
                                   AtSpiCall::method(line, *cell, "Text.GetText", {0, -1}));
        }
        for (const auto &[address, text] : std::as_const(asked)) {
            if (const QString content = text.value().toString().simplified(); !content.isEmpty())
                shown << AccessibleCell{row, address.value().toString(), content};
        }
    }
    return shown;
}
