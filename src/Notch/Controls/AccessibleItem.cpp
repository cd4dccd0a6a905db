/*
 * Answers for a Quick item where it is, what state it is in and what surrounds it. Count, index
 * and access of children all rest on the virtual `children()`, which is empty here, so a subclass
 * that overrides it keeps them consistent.
 */
#include "Notch/Controls/AccessibleItem.h"

#include <QQuickItem>
#include <QQuickWindow>

AccessibleItem::AccessibleItem(QQuickItem *item) : QAccessibleObject(item) {}

QQuickItem *AccessibleItem::item() const
{
    return static_cast<QQuickItem *>(object());
}

QWindow *AccessibleItem::window() const
{
    return item()->window();
}

QAccessibleInterface *AccessibleItem::parent() const
{
    // Ends before the topmost item, which has no parent of its own; the window answers in its
    // place.
    for (QQuickItem *above = item()->parentItem(); above && above->parentItem(); above = above->parentItem()) {
        if (QAccessibleInterface *found = QAccessible::queryAccessibleInterface(above))
            return found;
    }
    return QAccessible::queryAccessibleInterface(window());
}

QRect AccessibleItem::rect() const
{
    return QRectF(item()->mapToGlobal({0, 0}), item()->size()).toRect();
}

QAccessible::State AccessibleItem::state() const
{
    QAccessible::State state;
    const QQuickWindow *window = item()->window();
    state.disabled = !item()->isEnabled();
    state.focusable = item()->isEnabled();
    state.focused = item()->hasActiveFocus();
    // An item with an opacity of 0 still counts as visible in Qt Quick, so this is tested
    // separately.
    state.invisible = !item()->isVisible() || qFuzzyIsNull(item()->opacity()) || !window || !window->isVisible();
    // Both rectangles are in global coordinates.
    state.offscreen = !window || !window->geometry().intersects(rect());
    return state;
}

int AccessibleItem::indexOfChild(const QAccessibleInterface *child) const
{
    // Gives -1 for an interface that is not among the children.
    return int(children().indexOf(child));
}
