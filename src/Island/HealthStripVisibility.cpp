/*
 * Sorts items by rank, danger first, then warnings, then information, and cuts the list to
 * `mostRows`.
 */
#include "Island/HealthStripVisibility.h"

#include "Platform/StableSort.h"

static int rank(const HealthStripItem &item)
{
    using enum HealthStripItem::Severity;
    return item.severity == Danger ? 0 : item.severity == Warn ? 1 : 2;
}

QList<HealthStripItem> HealthStripVisibility::visible(QList<HealthStripItem> items)
{
    stableSort(items, rank);
    return items.mid(0, mostRows);
}
