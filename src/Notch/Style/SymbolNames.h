#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The symbol font's names for the program's symbols.
class SymbolNames : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QStringList all READ all CONSTANT)

public:
    static QStringList all();
    Q_INVOKABLE QString ligature(const QString &name) const;
    Q_INVOKABLE static double enlargement(const QString &name);
};
