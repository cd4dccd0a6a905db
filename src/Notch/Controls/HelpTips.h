#pragma once

#include <QQuickItem>

/// Decides which item's help is shown, after a short rest: that of the last item that asked, or of a smaller one within
/// it, such as a button on a card.
class HelpTips : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QQuickItem *explained MEMBER m_explained NOTIFY explainedChanged)

public:
    Q_INVOKABLE void request(QQuickItem *item);
    Q_INVOKABLE void withdraw(QQuickItem *item);
    /// Hides the help until the pointer or the focus moves to another item.
    Q_INVOKABLE void dismiss();
    /// How far the item's window reaches beyond the screen: "left", "top", "right" and "bottom".
    Q_INVOKABLE static QVariantMap marginsOffScreen(QQuickItem *item);
    /// Where a tip of that size covers the least of the controls and texts around: the middle of its top, in the
    /// coordinates of `item`.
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
