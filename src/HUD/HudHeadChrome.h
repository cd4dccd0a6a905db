#pragma once

#include "Platform/Published.h"

#include <QQuickPaintedItem>

/// The head's ring, with the shadow and glow around it. It is `margin` larger than the head on each side.
class HudHeadChrome : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(double margin READ margin CONSTANT)
    PUBLISHED(QColor, glow, setGlow)

public:
    HudHeadChrome();

    static double margin() { return 16; }
    void paint(QPainter *painter) override;
};
