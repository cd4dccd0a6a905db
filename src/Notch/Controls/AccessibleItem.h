#pragma once

#include <QAccessibleObject>

class QQuickItem;

/// An item as a screen reader finds it, for items of which Qt 6.4 tells too much or something wrong.
class AccessibleItem : public QAccessibleObject
{
public:
    explicit AccessibleItem(QQuickItem *item);

    QWindow *window() const override;
    QAccessibleInterface *parent() const override;
    QRect rect() const override;
    QAccessible::State state() const override;

    /// The nearest accessible items inside this one.
    int childCount() const override { return int(children().size()); }
    QAccessibleInterface *child(int index) const override { return children().value(index); }
    int indexOfChild(const QAccessibleInterface *child) const override;

protected:
    QQuickItem *item() const;

private:
    virtual QList<QAccessibleInterface *> children() const { return {}; }
};
