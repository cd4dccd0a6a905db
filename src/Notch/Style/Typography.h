#pragma once

#include "Island/IslandFonts.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The island's fonts and the chosen text scale. Qt draws fonts in whole pixels only, even if it is given a fraction of
/// points, so set `pixelSize` to `Math.round(size * Typography.scale)`.
class Typography : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(double scale READ scale NOTIFY scaleChanged)
    Q_PROPERTY(QString family READ family CONSTANT)
    Q_PROPERTY(QString monospacedFamily READ monospacedFamily CONSTANT)
    Q_PROPERTY(QString symbolFamily READ symbolFamily CONSTANT)

public:
    Typography();

    static double scale();
    static QString family() { return IslandFonts::text; }
    static QString monospacedFamily() { return IslandFonts::monospaced; }
    static QString symbolFamily() { return QStringLiteral("Material Icons"); }

Q_SIGNALS:
    void scaleChanged();
};
