#pragma once

#include <QQuickItem>

/// Hides the text of masked fields from other programs: Qt 6.4 tells it to any that asks as a screen reader would.
class SecretFields : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// Other programs then find a password field of that name, without a text.
    Q_INVOKABLE static void conceal(QQuickItem *field, const QString &name);
};
