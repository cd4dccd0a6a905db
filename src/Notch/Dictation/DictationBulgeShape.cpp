/*
 * Paints the bulge as one closed path, filled with the item's colour and edged with a faint rim. A
 * change of colour asks for a repaint.
 */
#include "Notch/Dictation/DictationBulgeShape.h"

#include "Notch/Style/IslandPalette.h"

#include <QPainter>

DictationBulgeShape::DictationBulgeShape()
{
    setAntialiasing(true);
    connect(this, &DictationBulgeShape::colorChanged, this, [this] { update(); });
}

QPainterPath DictationBulgeShape::path(const QRectF &frame)
{
    constexpr double shoulder = 6;
    // The curve's control point lies this far from the corner along the top edge, which keeps the
    // shoulder tight.
    constexpr double bend = 1.2;
    // The lower corners never take more than half the height: a frame of 280 by 30 gets a radius
    // of 12, one of 280 by 20 gets 10.
    const double radius = std::min({frame.width() / 4, frame.height() / 2, 12.0});
    const double left = frame.left(), right = frame.right(), top = frame.top(), bottom = frame.bottom();

    QPainterPath path({left + shoulder, top});
    path.lineTo(right - shoulder, top);
    path.quadTo(right - bend, top, right, top + shoulder);
    path.lineTo(right, bottom - radius);
    path.quadTo(right, bottom, right - radius, bottom);
    path.lineTo(left + radius, bottom);
    path.quadTo(left, bottom, left, bottom - radius);
    path.lineTo(left, top + shoulder);
    path.quadTo(left + bend, top, left + shoulder, top);
    path.closeSubpath();
    return path;
}

void DictationBulgeShape::paint(QPainter *painter)
{
    QPen rim(IslandPalette::white(0.06), 0.6, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin);
    rim.setMiterLimit(10);
    painter->setPen(rim);
    painter->setBrush(m_color);
    painter->drawPath(path(boundingRect()));
}

#include "moc_DictationBulgeShape.cpp"
