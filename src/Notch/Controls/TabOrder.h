#pragma once

#include <QQuickItem>

/// The Tab key goes through items in the order in which they were made. In a list that scrolls, that is any order.
class TabOrder : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// Makes it go through the children of `parent` from top to bottom.
    Q_INVOKABLE static void sortByPlace(QQuickItem *parent);
};
