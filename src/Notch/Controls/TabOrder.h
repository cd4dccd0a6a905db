#pragma once

#include <QQuickItem>

/// Puts the Tab key's order right. Qt takes the order in which items were made, which in a list that scrolls may be
/// any.
class TabOrder : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// The Tab key will go through the children of `parent` from top to bottom.
    Q_INVOKABLE static void sortByPlace(QQuickItem *parent);
};
