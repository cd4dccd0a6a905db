#pragma once

#include "Platform/Published.h"

#include <QPainterPath>
#include <QQuickPaintedItem>

/// The body of the dictation's overlay: tight shoulders where it hangs, round corners below.
class DictationBulgeShape : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(QColor, color, setColor, Qt::black)

public:
    DictationBulgeShape();

    static QPainterPath path(const QRectF &frame);
    void paint(QPainter *painter) override;
};
