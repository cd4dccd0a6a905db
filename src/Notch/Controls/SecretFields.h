#pragma once

#include <QQuickItem>

/// Qt 6.4 hands the text of a masked field to any program that asks as a screen reader would.
class SecretFields : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// From now on, such programs find a password field of that name, without a text.
    Q_INVOKABLE static void conceal(QQuickItem *field, const QString &name);
};
