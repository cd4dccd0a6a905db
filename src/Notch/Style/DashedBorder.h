#pragma once

#include "Platform/Published.h"

#include <QQuickPaintedItem>

/// A dashed line inside the edge of a rounded rectangle.
class DashedBorder : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(QColor, color, setColor)
    PUBLISHED(double, radius, setRadius)

public:
    DashedBorder();

    void paint(QPainter *painter) override;
};
