#pragma once

#include <QObject>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

/// Tells `ThinkingOrbWKHost` what to load.
class ThinkingOrbPage : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// Empty if the page is missing.
    Q_INVOKABLE static QUrl locate();
};
