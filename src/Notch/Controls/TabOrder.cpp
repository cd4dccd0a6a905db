/*
 * Sorts the children by y and stacks each after the one before, which changes their order among
 * siblings.
 */
#include "Notch/Controls/TabOrder.h"

void TabOrder::sortByPlace(QQuickItem *parent)
{
    QList<QQuickItem *> children = parent->childItems();
    std::ranges::sort(children, {}, &QQuickItem::y);
    for (qsizetype place = 1; place < children.size(); ++place)
        children[place]->stackAfter(children[place - 1]);
}

#include "moc_TabOrder.cpp"
