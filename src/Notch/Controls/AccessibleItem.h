#pragma once

#include <QAccessibleObject>

class QQuickItem;

/// An item as a screen reader finds it, for those of which Qt 6.4 says too much, or not what is true.
class AccessibleItem : public QAccessibleObject
{
public:
    explicit AccessibleItem(QQuickItem *item);

    QWindow *window() const override;
    QAccessibleInterface *parent() const override;
    QRect rect() const override;
    QAccessible::State state() const override;

    /// The accessible items below, of which each has its own inside it.
    int childCount() const override { return int(children().size()); }
    QAccessibleInterface *child(int index) const override { return children().value(index); }
    int indexOfChild(const QAccessibleInterface *child) const override;

protected:
    QQuickItem *item() const;

private:
    virtual QList<QAccessibleInterface *> children() const { return {}; }
};
