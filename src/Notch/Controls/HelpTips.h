#pragma once

#include <QQuickItem>

/// Decides whose help is shown, after a short rest. Of several items that ask it is the last one, or a smaller one
/// within that: a button before the card around it.
class HelpTips : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QQuickItem *explained MEMBER m_explained NOTIFY explainedChanged)

public:
    Q_INVOKABLE void request(QQuickItem *item);
    Q_INVOKABLE void withdraw(QQuickItem *item);
    /// Until the pointer or the keys move on to another item.
    Q_INVOKABLE void dismiss();
    /// How far the item's window reaches beyond its screen: "left", "top", "right" and "bottom".
    Q_INVOKABLE static QVariantMap marginsOffScreen(QQuickItem *item);
    /// Where a tip of that size covers the least of what the keys may go to next: its top's centre, as `item` sees it.
    Q_INVOKABLE static QPointF placeFor(QSizeF tip, QQuickItem *item);

Q_SIGNALS:
    void explainedChanged();

private:
    void startOver();
    void explain(QQuickItem *item);

    QList<QQuickItem *> m_requests;
    QQuickItem *m_explained = nullptr;
    int m_round = 0;
};
