/*
 * Draws the dashed edge and repaints when its colour or radius changes.
 */
#include "Notch/Style/DashedBorder.h"

#include <QPainter>

DashedBorder::DashedBorder()
{
    setAntialiasing(true);
    for (const auto changed : {&DashedBorder::colorChanged, &DashedBorder::radiusChanged})
        connect(this, changed, this, [this] { update(); });
}

void DashedBorder::paint(QPainter *painter)
{
    QPen pen(color(), 1, Qt::CustomDashLine, Qt::FlatCap);
    pen.setDashPattern({5, 4});
    painter->setPen(pen);
    // The pen is 1 wide and centred on its path, so moving the path in by 0.5 keeps the whole line
    // inside the item; the radius shrinks with it.
    painter->drawRoundedRect(boundingRect().adjusted(0.5, 0.5, -0.5, -0.5), radius() - 0.5, radius() - 0.5);
}

#include "moc_DashedBorder.cpp"
